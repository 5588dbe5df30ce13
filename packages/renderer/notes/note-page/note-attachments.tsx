import { InterfaceIconGlobe, InterfaceIconMapPin, InterfaceIconRichPage } from '#renderer/icons/interface-icons'
import { noteImageLabel } from '#renderer/messages/note-page'
import type { Note } from '../repository/model/note'
import { type AttachmentStripItem, AttachmentsStrip } from './attachments-strip'

const ICONS = { file: InterfaceIconRichPage, web: InterfaceIconGlobe, location: InterfaceIconMapPin }

/** Shows what is attached to a note. Recordings are left out: the memo list has them. */
export function NoteAttachments({ note }: { note: Note }) {
  const { images, cards } = note.attachments
  const items: AttachmentStripItem[] = [
    ...images.map(({ id, url }, index) => ({
      kind: 'image' as const,
      id,
      url,
      label: noteImageLabel({ number: index + 1 }),
    })),
    ...cards.flatMap(({ kind, id, title }) =>
      kind === 'record' ? [] : { kind: 'card' as const, id, node: <NameCard kind={kind} title={title} /> },
    ),
  ]
  return <AttachmentsStrip items={items} tileBorder="hairline" />
}

function NameCard({ kind, title }: { kind: keyof typeof ICONS; title: string }) {
  const Icon = ICONS[kind]
  return (
    <div
      data-tip={title}
      className="flex size-28 shrink-0 flex-col justify-between rounded-lg border border-border bg-card p-2.5"
    >
      <Icon className="size-5 text-muted-foreground" />
      <span className="line-clamp-3 text-xs font-medium wrap-anywhere">{title}</span>
    </div>
  )
}
