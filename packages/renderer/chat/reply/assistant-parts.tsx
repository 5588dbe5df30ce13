import { memo, useState } from 'react'
import { ImagePreviewViewer } from '#renderer/attachments/image-viewer/image-preview-viewer'
import { useLocale } from '#renderer/messages/locale'
import { assertNever } from '#shared/state/assert-never'
import { ActionCard } from '../cards/action-card'
import { LegacyActionCard, ReplyFileCard } from '../cards/file-cards'
import { TodoCard } from '../cards/todo-card'
import type { AssistantPart } from '../engine/agent-blocks'
import { AssistantTextView } from './assistant-text-view'
import { ReplyImageGallery, useChatImageViewer } from './chat-image'
import { type ImageCard, reconcileImageCards } from './reconcile-image-cards'

interface AssistantPartsProps {
  readonly parts: readonly AssistantPart[]
  readonly streaming: boolean
}

/** The prose and the cards of one stretch of a reply. */
export const AssistantParts = memo(function AssistantParts({ parts, streaming }: AssistantPartsProps) {
  const cards = useImageCards(parts)
  const [selectedId, setSelectedId] = useState<number>()
  const { openImage, viewer } = useChatImageViewer(cards.find(({ id }) => id === selectedId)?.images ?? [])

  function renderGallery({ id, images }: ImageCard) {
    return (
      <ReplyImageGallery
        key={`image:${id}`}
        images={images}
        onOpen={(image, opener) => {
          setSelectedId(id)
          openImage(image, opener)
        }}
      />
    )
  }

  return (
    <div
      data-slot="agent-assistant-parts"
      data-image-preview-source=""
      tabIndex={-1}
      className="flex flex-col gap-4 outline-none"
    >
      {parts.map((part, index) => {
        if (part.kind === 'action.image') {
          const card = cards.find(({ position }) => position === index)
          return card && renderGallery(card)
        }
        const isGrowing = streaming && index === parts.length - 1
        return <AssistantPartView key={assistantPartKey(part, index)} part={part} streaming={isGrowing} />
      })}
      {selectedId !== undefined && <ImagePreviewViewer {...viewer} />}
    </div>
  )
})

function useImageCards(parts: readonly AssistantPart[]): readonly ImageCard[] {
  const signature = JSON.stringify(parts.flatMap((part, index) => (part.kind === 'action.image' ? [index, part] : [])))
  let [state, setState] = useState({ signature: '[]', cards: [] as readonly ImageCard[], nextId: 0 })
  if (state.signature !== signature) {
    state = { signature, ...reconcileImageCards(state, parts) }
    setState(state)
  }
  return state.cards
}

/** A card that another one replaces, as in an alternative reply, starts afresh. */
function assistantPartKey(part: AssistantPart, index: number): string {
  const subject =
    ('noteId' in part && `${part.noteId}:${part.version}`) ||
    ('sessionId' in part && part.sessionId) ||
    ('scheduleId' in part && part.scheduleId) ||
    ('fileId' in part && part.fileId) ||
    ('url' in part && part.url) ||
    ''
  return `${part.kind}:${index}:${subject}`
}

const AssistantPartView = memo(function AssistantPartView({
  part,
  streaming,
}: {
  part: Exclude<AssistantPart, { kind: 'action.image' }>
  streaming: boolean
}) {
  useLocale()
  switch (part.kind) {
    case 'text':
      return <AssistantTextView markdown={part.markdown} streaming={streaming} />
    case 'action.note':
    case 'action.chat':
    case 'action.web':
    case 'action.schedule':
      return <ActionCard part={part} />
    case 'action.file':
      return <ReplyFileCard part={part} />
    case 'action.todo':
      return <TodoCard part={part} />
    case 'legacy.action_card':
      return <LegacyActionCard part={part} />
    default:
      return assertNever(part)
  }
})
