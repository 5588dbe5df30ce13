import { type KeyboardEvent, useState } from 'react'
import { DEFAULT_TOPIC_EMOJI } from '#renderer/data/folders/topic-classification'
import { type EmojiRecord, useEmojis } from '#renderer/editor/emoji-list'
import * as m from '#renderer/messages/topic-dialog'
import { Input } from '#renderer/ui/input'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'
import { Spinner } from '#renderer/ui/spinner'
import { foldText } from '#shared/text/fold-text'
import { FOCUS_OUTLINE } from './form-look'

const PER_LINE = 8
const CELL = `grid size-8 place-items-center rounded-md -outline-offset-2 hover:bg-accent ${FOCUS_OUTLINE}`
const ARROW_STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -PER_LINE, ArrowDown: PER_LINE }

// The list gives smileys no group name.
const GROUPS = [
  { id: '', sign: '😀', label: m.emojiSmileys },
  { id: 'people & body', sign: '👋', label: m.emojiPeople },
  { id: 'animals & nature', sign: '🌿', label: m.emojiNature },
  { id: 'food & drink', sign: '🍎', label: m.emojiFood },
  { id: 'activities', sign: '⚽', label: m.emojiActivities },
  { id: 'travel & places', sign: '🚗', label: m.emojiTravel },
  { id: 'objects', sign: '💡', label: m.emojiObjects },
  { id: 'symbols', sign: '🔣', label: m.emojiSymbols },
  { id: 'flags', sign: '🏁', label: m.emojiFlags },
]

const MAX_MATCHES = 200

export function EmojiPickerButton({ value, onChange }: { value: string; onChange(emoji: string): void }) {
  const [isOpen, setOpen] = useState(false)
  const emojis = useEmojis(isOpen)

  function choose(emoji: string): void {
    onChange(emoji)
    setOpen(false)
  }

  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label={m.topicEmoji()}
        className={`size-10 shrink-0 rounded-md border border-input text-xl hover:bg-accent ${FOCUS_OUTLINE}`}
      >
        {value.trim() || DEFAULT_TOPIC_EMOJI}
      </PopoverTrigger>
      <PopoverContent align="start" aria-label={m.topicEmoji()} className="flex h-80 w-74 flex-col gap-2 p-2">
        <EmojiPicker emojis={emojis} onChoose={choose} />
      </PopoverContent>
    </Popover>
  )
}

function findEmojis(emojis: readonly EmojiRecord[], group: string, query: string): readonly EmojiRecord[] {
  const usable = emojis.filter(({ name }) => !name.startsWith('regional_indicator'))
  if (query === '') return usable.filter((emoji) => (emoji.group ?? '') === group)
  const matches = ({ name, emoji, tags = [] }: EmojiRecord) =>
    [name.replaceAll('_', ' '), emoji, ...tags].some((text) => foldText(text).includes(query))
  return usable.filter(matches).slice(0, MAX_MATCHES)
}

/** The grid is one tab stop; the arrow keys move within it. */
function moveFocus(event: KeyboardEvent<HTMLElement>, index: number): void {
  const step = ARROW_STEPS[event.key]
  const next = step === undefined ? null : event.currentTarget.parentElement?.children[index + step]
  if (!(next instanceof HTMLElement)) return
  event.preventDefault()
  next.focus()
}

function EmojiPicker({ emojis, onChoose }: { emojis: readonly EmojiRecord[] | null; onChoose(emoji: string): void }) {
  const [group, setGroup] = useState('')
  const [text, setText] = useState('')
  const query = foldText(text.trim())
  const shown = findEmojis(emojis ?? [], group, query)

  return (
    <>
      <Input
        aria-label={m.topicEmojiSearch()}
        placeholder={m.topicEmojiSearch()}
        className="shrink-0"
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      {shown.length === 0 ? (
        <div className="grid flex-1 place-items-center text-xs text-subtle-foreground">
          {emojis === null ? <Spinner /> : m.topicEmojiNone()}
        </div>
      ) : (
        <div
          key={group + query}
          className="grid min-h-0 flex-1 grid-cols-8 content-start justify-items-center overflow-y-auto text-[20px]"
        >
          {shown.map(({ name, emoji }, index) => (
            <button
              key={name}
              type="button"
              tabIndex={index === 0 ? 0 : -1}
              className={CELL}
              onClick={() => onChoose(emoji)}
              onKeyDown={(event) => moveFocus(event, index)}
            >
              {emoji}
            </button>
          ))}
        </div>
      )}
      <div className="flex justify-between border-t border-border pt-1.5">
        {GROUPS.map(({ id, sign, label }) => (
          <button
            key={id}
            type="button"
            aria-label={label()}
            aria-pressed={query === '' && id === group}
            className={`size-7 rounded-md text-sm hover:bg-accent aria-pressed:bg-accent ${FOCUS_OUTLINE}`}
            onClick={() => {
              setGroup(id)
              setText('')
            }}
          >
            {sign}
          </button>
        ))}
      </div>
    </>
  )
}
