import { useId, useState } from 'react'
import { findMemoColor, MEMO_COLORS } from '#renderer/editor/memo-format'
import * as m from '#renderer/messages/note-page'
import { returnFocusTo } from '#renderer/ui/focus-return'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'
import { MemoColorDot } from './memo-card'

interface MemoColorPickerProps {
  value: string | null
  onChange(color: string): void
  onOpenChange(open: boolean): void
  /** Where the focus goes when the picker closes; null for its own button. */
  findFocusTarget(): HTMLElement | null
}

export function MemoColorPicker({ value, onChange, onOpenChange, findFocusTarget }: MemoColorPickerProps) {
  const [open, setOpen] = useState(false)
  const radioName = useId()

  function changeOpen(next: boolean): void {
    setOpen(next)
    onOpenChange(next)
  }

  return (
    <Popover open={open} onOpenChange={changeOpen}>
      <PopoverTrigger
        aria-label={m.memoColor()}
        className="grid size-6 place-items-center rounded-full outline-ring hover:bg-foreground/7 focus-visible:outline-2"
      >
        <MemoColorDot color={value} />
      </PopoverTrigger>
      <PopoverContent finalFocus={returnFocusTo(findFocusTarget)} align="start" className="w-auto p-1.5">
        <div role="radiogroup" aria-label={m.memoColor()} className="flex gap-0.5">
          {MEMO_COLORS.map(({ id }) => (
            <label
              key={id}
              className="relative grid size-7 place-items-center rounded-full has-checked:inset-ring-2 has-checked:inset-ring-foreground/60"
            >
              <input
                type="radio"
                name={radioName}
                value={id}
                checked={id === findMemoColor(value).id}
                aria-label={m.MEMO_COLOR_NAMES[id]()}
                className="absolute inset-0 size-full appearance-none rounded-full outline-ring focus-visible:outline-2"
                onChange={() => onChange(id)}
                // Arrow keys click too, with a count of 0; they only move the choice.
                onClick={(event) => event.detail > 0 && changeOpen(false)}
                onKeyDown={(event) => {
                  if (event.key !== 'Enter') return
                  event.preventDefault()
                  changeOpen(false)
                }}
              />
              <MemoColorDot color={id} className="size-4.5" />
            </label>
          ))}
        </div>
      </PopoverContent>
    </Popover>
  )
}
