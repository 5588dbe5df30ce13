import { type KeyboardEvent, memo, useState } from 'react'
import { stripMarkdownSummary } from '#renderer/data/notes/markdown-summary'
import { chatOutline } from '#renderer/messages/chat'
import { cutText } from '#shared/text/cut-text'
import { proseOf } from '../engine/agent-blocks'
import type { DisplayMessage, UserMessage } from '../engine/conversation-state'

const MIN_ENTRIES = 4
const PREVIEW_LENGTH = 160
const MAX_ENTRIES = 60
const NEIGHBOURS = 15

const labelOf = ({ content, attachments }: UserMessage) =>
  cutText(content.trim(), PREVIEW_LENGTH) || attachments[0]?.name

/** More marks would run into a bar. Far from what is being read, each then stands for several questions. */
function chooseMarked(questions: readonly UserMessage[], active: UserMessage): readonly UserMessage[] {
  if (questions.length <= MAX_ENTRIES) return questions
  const position = questions.indexOf(active)
  const step = Math.ceil(questions.length / (MAX_ENTRIES - 2 * NEIGHBOURS))
  return questions.filter((_, index) => Math.abs(index - position) <= NEIGHBOURS || index % step === 0)
}

interface Preview {
  readonly question: UserMessage
  readonly top: number
}

interface MessageOutlineRailProps {
  readonly messages: readonly DisplayMessage[]
  /** The question whose turn is being read. */
  readonly activeKey: string | undefined
  /** Keep its identity. */
  onChoose(messageKey: string): void
}

/** One mark for each question of a long chat, beside the text. The active one is the tab stop; arrow keys go on. */
export function MessageOutlineRail({ messages, activeKey, onChoose }: MessageOutlineRailProps) {
  const [previewed, setPreviewed] = useState<Preview | null>(null)
  const questions = messages.filter((message) => message.role === 'user')
  const active = questions.find(({ renderKey }) => renderKey === activeKey) ?? questions.at(-1)
  if (active === undefined || questions.length < MIN_ENTRIES) return null

  const reply = previewed && messages[messages.indexOf(previewed.question) + 1]
  return (
    <nav
      aria-label={chatOutline()}
      className="pointer-events-none absolute inset-y-16 left-3 hidden flex-col justify-center @min-[880px]:flex"
    >
      {chooseMarked(questions, active).map((question) => (
        <RailMark
          key={question.renderKey}
          question={question}
          isActive={question === active}
          onChoose={onChoose}
          onPreview={setPreviewed}
        />
      ))}
      {previewed && (
        <div
          aria-hidden="true"
          data-slot="preview-rail-card"
          style={{ top: previewed.top }}
          className="absolute left-15 w-max max-w-80 -translate-y-1/2 rounded-lg bg-popover p-3 text-row shadow-popover"
        >
          <p data-slot="preview-rail-title" className="line-clamp-2 font-medium">
            {labelOf(previewed.question)}
          </p>
          {reply?.role === 'assistant' && (
            <p data-slot="preview-rail-description" className="mt-1 line-clamp-3 text-muted-foreground">
              {stripMarkdownSummary(proseOf(reply.blocks), PREVIEW_LENGTH)}
            </p>
          )}
        </div>
      )}
    </nav>
  )
}

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const { previousElementSibling: ArrowUp, nextElementSibling: ArrowDown } = event.currentTarget
  const next = event.key === 'ArrowUp' ? ArrowUp : event.key === 'ArrowDown' && ArrowDown
  if (!(next instanceof HTMLButtonElement)) return
  event.preventDefault()
  next.focus()
}

interface RailMarkProps {
  readonly question: UserMessage
  readonly isActive: boolean
  onChoose(messageKey: string): void
  onPreview(preview: Preview | null): void
}

const RailMark = memo(function RailMark({ question, isActive, onChoose, onPreview }: RailMarkProps) {
  const preview = ({ currentTarget }: { currentTarget: HTMLElement }) =>
    onPreview({ question, top: currentTarget.offsetTop })
  return (
    <button
      type="button"
      tabIndex={isActive ? 0 : -1}
      aria-current={isActive ? 'location' : undefined}
      aria-label={labelOf(question)}
      className="group pointer-events-auto flex h-4 min-h-0 w-10 items-center px-2 outline-none"
      onClick={() => onChoose(question.renderKey)}
      onKeyDown={moveFocus}
      onPointerEnter={preview}
      onFocus={preview}
      onPointerLeave={() => onPreview(null)}
      onBlur={() => onPreview(null)}
    >
      <span className="h-0.5 max-h-full w-3 rounded-full bg-foreground/20 group-hover:w-6 group-hover:bg-foreground group-focus-visible:w-6 group-focus-visible:bg-ring" />
    </button>
  )
})
