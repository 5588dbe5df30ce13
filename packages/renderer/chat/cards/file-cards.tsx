import { useLayoutEffect, useRef, useState } from 'react'
import { FileTypeIcon } from '#renderer/attachments/preview/file-type-icon'
import { formatBytes } from '#renderer/foundation/browser/format'
import { ControlIconArrowUpRight } from '#renderer/icons/control-icons'
import { InterfaceIconSparkle } from '#renderer/icons/interface-icons'
import { MarkdownTypeset } from '#renderer/markdown/markdown-typeset'
import * as m from '#renderer/messages/chat'
import { untitledNote } from '#renderer/messages/workspace'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { fileKindOf } from '#shared/files/file-kind'
import type { CardPart, LegacyCardPart } from '../engine/reply-cards'
import { useChatActions } from '../messages/chat-actions'
import { ActionPill, FileCardShell } from './card-parts'

const MAX_BODY_CHARACTERS = 1200

export function ReplyFileCard({ part }: { part: Extract<CardPart, { kind: 'action.file' }> }) {
  const { openFile } = useChatActions()
  const { fileId: id, filename: name, url, mimeType, fileSize } = part
  return (
    <FileCardShell
      glyph={<FileTypeIcon kind={fileKindOf(name, mimeType)} />}
      label={name}
      subtitle={fileSize ? formatBytes(fileSize) : undefined}
      actions={
        <ActionPill
          icon={<ControlIconArrowUpRight />}
          label={m.chatOpen()}
          aria-label={m.chatOpenFile({ name })}
          onClick={(event) => openFile({ id, name, url, mimeType, fileSize }, event.currentTarget)}
        />
      }
    />
  )
}

export function NoteCreatedCard({ part }: { part: Extract<CardPart, { kind: 'action.note' }> }) {
  const { openNote } = useChatActions()
  const name = part.title || untitledNote()
  return (
    <FileCardShell
      glyph={<FileTypeIcon kind="note" />}
      label={name}
      subtitle={m.chatNoteCreated()}
      actions={
        <ActionPill
          icon={<ControlIconArrowUpRight />}
          label={m.chatOpen()}
          aria-label={m.chatOpenFile({ name })}
          onClick={() => openNote(part.noteId)}
        />
      }
    >
      {part.body?.trim() && <TypesetCardBody body={part.body} />}
    </FileCardShell>
  )
}

/** Nothing else holds its text, so it is shown whole. */
export function LegacyActionCard({ part: { cardName, content } }: { part: LegacyCardPart }) {
  return (
    <FileCardShell glyph={<InterfaceIconSparkle className="size-5 text-brand" />} label={cardName}>
      {content.trim() && <MarkdownTypeset preset="typeset-card">{content}</MarkdownTypeset>}
    </FileCardShell>
  )
}

function TypesetCardBody({ body }: { body: string }) {
  const box = useRef<HTMLDivElement>(null)
  const [overflows, setOverflows] = useState(false)

  useLayoutEffect(() => {
    const element = box.current
    if (element?.firstElementChild == null) return
    const observer = new ResizeObserver(() => setOverflows(element.scrollHeight > element.clientHeight + 1))
    observer.observe(element.firstElementChild)
    return () => observer.disconnect()
  }, [])

  return (
    <div
      ref={box}
      className={joinClassNames('max-h-40 overflow-hidden text-muted-foreground', overflows && 'mask-b-from-60%')}
    >
      <MarkdownTypeset preset="typeset-card">{body.slice(0, MAX_BODY_CHARACTERS)}</MarkdownTypeset>
    </div>
  )
}
