import { type ClipboardEvent, type MouseEvent, type ReactNode, useLayoutEffect, useState } from 'react'
import { FileTypeIcon } from '#renderer/attachments/preview/file-type-icon'
import { spellFormulas } from '#renderer/editor/clipboard/pasted-formulas'
import { pastedFiles } from '#renderer/foundation/browser/clipboard'
import * as m from '#renderer/messages/chat-composer'
import { fileKindOf } from '#shared/files/file-kind'
import type { ComposerAttachment } from './composer-attachments'
import { focusIfFree } from './composer-focus'
import { ChipStrip, ContextChip, FolderChip, NoteChip } from './context-chips'
import { SkillIcon } from './skill-icon'
import type { Composer } from './use-composer'

interface ComposerFrameProps {
  readonly composer: Composer
  readonly label: string
  readonly placeholder?: string
  readonly disabled?: boolean
  /** Why nothing can be sent yet, which Enter then says. Uploads are known here. */
  readonly waitsFor?: string
  /** Shown before the composer's own chips. */
  readonly chips?: ReactNode
  /** The row of controls under the text. */
  readonly children: ReactNode
  onSubmit(): void
}

/** The card in which a question is written or edited. */
export function ComposerFrame({
  composer,
  label,
  placeholder,
  disabled,
  waitsFor,
  chips,
  children,
  onSubmit,
}: ComposerFrameProps) {
  const { skill, notes, folders, attachments, fieldRef, edition, caret } = composer

  useLayoutEffect(() => {
    if (edition > 0) focusIfFree(fieldRef.current)
    fieldRef.current?.setSelectionRange(caret, caret)
  }, [fieldRef, edition, caret])
  const obstacle = waitsFor ?? (attachments.isUploading ? m.composerAfterUpload() : undefined)
  const [isRefused, setIsRefused] = useState(false)
  if (isRefused && obstacle === undefined) setIsRefused(false)

  function paste(event: ClipboardEvent): void {
    const { clipboardData } = event
    const files = pastedFiles(clipboardData)
    const text = clipboardData.getData('text/plain')
    const spelled = spellFormulas(text, clipboardData.getData('text/html'))
    if (files.length === 0 && spelled === text) return
    event.preventDefault()
    if (files.length > 0) attachments.addFiles(files)
    else document.execCommand('insertText', false, spelled)
  }

  /** The focus would go with the chip's button. */
  function focusAfter(remove: () => void): () => void {
    return () => {
      remove()
      composer.focus()
    }
  }

  /** The space around the controls belongs to the text. */
  function keepFocus(event: MouseEvent): void {
    const { target, currentTarget } = event
    // Menus send their events through here, too.
    if (!(target instanceof Element) || !currentTarget.contains(target)) return
    if (target.closest('button, a, input, textarea') !== null) return
    event.preventDefault()
    composer.focus()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard needs no way to empty space
    <div
      data-slot="ai-composer"
      inert={disabled}
      onMouseDown={keepFocus}
      className="relative flex flex-col gap-2 rounded-2xl bg-card p-3 shadow-raised transition-shadow inert:opacity-60 has-[textarea:focus-visible]:ring-1 has-[textarea:focus-visible]:ring-input/50"
    >
      <ChipStrip>
        {chips}
        {skill && (
          <ContextChip
            slot="skill-inline-token"
            icon={<SkillIcon skill={skill} size={18} />}
            label={skill.name}
            onRemove={focusAfter(() => composer.setSkill(null))}
          />
        )}
        {notes.entries.map((note) => (
          <NoteChip key={note.id} note={note} onRemove={focusAfter(() => notes.toggle(note))} />
        ))}
        {folders.entries.map((folder) => (
          <FolderChip key={folder.id} folder={folder} onRemove={focusAfter(() => folders.toggle(folder))} />
        ))}
        {attachments.list.map((attachment) => (
          <AttachmentChip
            key={attachment.localId}
            attachment={attachment}
            onRemove={focusAfter(() => attachments.remove(attachment))}
          />
        ))}
      </ChipStrip>
      <textarea
        key={edition}
        ref={fieldRef}
        rows={1}
        enterKeyHint="send"
        aria-label={label}
        dir="auto"
        placeholder={placeholder}
        value={composer.text}
        disabled={disabled}
        className="field-sizing-content max-h-60 min-h-6 w-full resize-none px-1 text-read text-ellipsis outline-none placeholder:truncate placeholder:text-subtle-foreground"
        onChange={(event) => composer.setTypedText(event.target.value)}
        onPaste={paste}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || event.shiftKey) return
          event.preventDefault()
          setIsRefused(obstacle !== undefined && (attachments.isUploading || composer.canSubmit()))
          onSubmit()
        }}
      />
      {(isRefused || attachments.hasFailed) && (
        <p role="status" className="px-1 text-xs text-muted-foreground">
          {attachments.hasFailed ? m.composerWithoutFile() : obstacle}
        </p>
      )}
      <div className="flex items-center gap-1">{children}</div>
    </div>
  )
}

function AttachmentChip({ attachment, onRemove }: { attachment: ComposerAttachment; onRemove(): void }) {
  const { meta, status, progress, previewUrl, errorMessage } = attachment
  const kind = fileKindOf(meta.name, meta.mimeType)
  // A stored URL may have expired, and not every image format can be drawn.
  const [hasPreview, setHasPreview] = useState(kind === 'image')
  // An SVG can freeze the page. One that does is refused by its upload.
  const isChecked = status === 'done' || meta.mimeType !== 'image/svg+xml'
  return (
    <ContextChip
      icon={
        hasPreview && isChecked && previewUrl !== '' ? (
          <img src={previewUrl} alt="" onError={() => setHasPreview(false)} />
        ) : (
          <FileTypeIcon kind={kind} />
        )
      }
      label={meta.name}
      detail={{ uploading: `${progress}%`, error: m.composerNotUploaded(), done: undefined }[status]}
      error={errorMessage}
      onRemove={onRemove}
    />
  )
}
