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
  /** Until something is typed, the field follows the title: a chat's first one can arrive late. */
  const [typed, setTyped] = useState<string>()
  const inputRef = useRef<HTMLInputElement>(null)
  const isArmed = useRef(false)
  const startTimer = useRef<ReturnType<typeof setTimeout>>(undefined)

  useEffect(() => {
    if (mode === null) return
    function takeOver(): void {
      if (mode !== 'takeover') return
      inputRef.current?.focus()
      inputRef.current?.select()
    }
    takeOver()
    // A menu that closes moves the focus once more. That blur must not end the edit.
    const frame = requestAnimationFrame(() => {
      if (document.activeElement !== inputRef.current) takeOver()
      isArmed.current = true
    })
    return () => cancelAnimationFrame(frame)
  }, [mode])

  useEffect(() => {
    if (mode === 'takeover' && inputRef.current?.value === title) inputRef.current.select()
  }, [mode, title])

  useEffect(() => () => clearTimeout(startTimer.current), [])

  const beginRename = (startMode: StartMode = 'takeover') => setMode(startMode)

  function cancelRename(): void {
    isArmed.current = false
    setMode(null)
    setTyped(undefined)
  }

  function commitRename(): void {
    cancelRename()
    const name = typed?.trim()
    if (name && name !== title) onCommit(name).catch(() => setTyped((next) => next ?? name))
  }

  return {
    isRenaming: mode !== null,
    draft: typed ?? title,
    setDraft: setTyped,
    inputRef,
    beginRename,
    cancelRename,
    commitRename,

    /** For menu items: starts after the menu has closed. */
    startRename(): void {
      if (!canStart) return
      clearTimeout(startTimer.current)
      startTimer.current = setTimeout(beginRename)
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
        cancelRename()
      }
    },
  }
}
