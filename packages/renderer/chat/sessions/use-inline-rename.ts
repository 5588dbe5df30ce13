import { type KeyboardEvent, useEffect, useRef, useState } from 'react'

/** "takeover" focuses the field and selects its text; "in-place" leaves the caret where the user clicked. */
type StartMode = 'takeover' | 'in-place'

interface InlineRenameOptions {
  readonly title: string
  readonly canStart?: boolean
  /** Rejects when the title was not changed. The next edit then begins with what was typed. */
  onCommit(title: string): Promise<unknown>
}

export function useInlineRename({ title, canStart = true, onCommit }: InlineRenameOptions) {
  const [mode, setMode] = useState<StartMode | null>(null)
  const [draft, setDraft] = useState(title)
  const inputRef = useRef<HTMLInputElement>(null)
  const isSettled = useRef(true)
  const isArmed = useRef(false)
  const hasTyped = useRef(false)
  const refused = useRef<string>(undefined)
  const startTimer = useRef<ReturnType<typeof setTimeout>>(undefined)

  useEffect(() => {
    if (mode === null) return
    function takeOver(): void {
      if (mode !== 'takeover') return
      inputRef.current?.focus()
      inputRef.current?.select()
    }
    const disarm = () => {
      isArmed.current = false
    }
    // A title that arrives late, such as the chat's first one, does not replace what is typed.
    if (hasTyped.current) {
      isArmed.current = true
      return disarm
    }
    setDraft(refused.current ?? title)
    takeOver()
    // A menu that closes moves the focus once more. That blur must not end the edit.
    const frame = requestAnimationFrame(() => {
      if (document.activeElement !== inputRef.current || inputRef.current?.value === title) takeOver()
      isArmed.current = true
    })
    return () => {
      cancelAnimationFrame(frame)
      disarm()
    }
  }, [mode, title])

  useEffect(() => () => clearTimeout(startTimer.current), [])

  function beginRename(startMode: StartMode = 'takeover'): void {
    isSettled.current = false
    hasTyped.current = false
    setDraft(refused.current ?? title)
    setMode(startMode)
  }

  function cancelRename(): void {
    isSettled.current = true
    setMode(null)
  }

  function commitRename(): void {
    if (isSettled.current) return
    cancelRename()
    const trimmed = draft.trim()
    refused.current = undefined
    if (trimmed === '' || trimmed === title) return
    onCommit(trimmed).catch(() => {
      refused.current = trimmed
    })
  }

  return {
    isRenaming: mode !== null,
    draft,
    setDraft(text: string): void {
      hasTyped.current = true
      setDraft(text)
    },
    inputRef,
    beginRename,
    cancelRename,
    commitRename,

    /** For menu items: starts after the menu has closed. */
    startRename(): void {
      if (!canStart) return
      clearTimeout(startTimer.current)
      startTimer.current = setTimeout(() => beginRename())
    },

    handleBlur(): void {
      if (isArmed.current) commitRename()
    },

    handleKeyDown(event: KeyboardEvent): void {
      if (event.key === 'Enter') {
        event.preventDefault()
        if (mode === null) beginRename()
        else commitRename()
      } else if (event.key === 'Escape' && mode !== null) {
        event.preventDefault()
        event.stopPropagation()
        refused.current = undefined
        cancelRename()
      }
    },
  }
}
