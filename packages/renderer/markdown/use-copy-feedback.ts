import { useEffect, useRef, useState } from 'react'
import { copyTextToClipboard } from '#renderer/foundation/browser/clipboard'

/** `copied` holds for `durationMs` after the last copy that succeeded. */
export function useCopyFeedback(durationMs: number) {
  const [copied, setCopied] = useState(false)
  const timer = useRef<number>(undefined)
  useEffect(() => () => window.clearTimeout(timer.current), [])

  async function copy(text: string): Promise<void> {
    if (!(await copyTextToClipboard(text))) return
    window.clearTimeout(timer.current)
    setCopied(true)
    timer.current = window.setTimeout(() => setCopied(false), durationMs)
  }

  return { copied, copy }
}
