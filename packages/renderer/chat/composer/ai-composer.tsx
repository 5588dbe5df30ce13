import type { ClipboardEvent } from 'react'
import { FileTypeIcon } from '#renderer/attachments/preview/file-type-icon'
import { useStore } from '#renderer/foundation/browser/use-store'
import { InterfaceIconArrowUp, InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/chat-composer'
import { Button } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { fileKindOf } from '#shared/files/file-kind'
import { MODEL_TIERS } from '../engine/agent-chat-request'
import { ComposerAddMenu } from './composer-add-menu'
import type { ComposerAttachment } from './composer-attachments'
import { ChipStrip, ContextChip, FolderChip, NoteChip } from './context-chips'
import { isSubmitKey } from './is-submit-key'
import { modelTier } from './model-tier'
import { SkillIcon } from './skill-icon'
import type { Composer } from './use-composer'

const TIERS = {
  lite: { name: 'Lite', description: m.composerTierLite },
  pro: { name: 'Pro', description: m.composerTierPro },
  max: { name: 'Max', description: m.composerTierMax },
}

interface AiComposerProps {
  readonly composer: Composer
  readonly placeholder: string
  readonly disabled?: boolean
  /** Given while an answer is being written: the send button becomes the stop button. */
  readonly onStop?: () => void
  readonly isStopping?: boolean
  onSubmit(): void
}

export function AiComposer({ composer, placeholder, disabled, onStop, isStopping, onSubmit }: AiComposerProps) {
  const { skill, notes, folders, attachments } = composer

  function pasteFiles(event: ClipboardEvent): void {
    // Office programs put a picture of the copied text beside the text.
    if (event.clipboardData.files.length === 0 || event.clipboardData.types.includes('text/rtf')) return
    event.preventDefault()
    attachments.addFiles([...event.clipboardData.files])
  }

  return (
    <div
      data-slot="ai-composer"
      inert={disabled}
      className="flex flex-col gap-2 rounded-2xl bg-card p-3 shadow-raised transition-shadow inert:opacity-60 has-[textarea:focus-visible]:ring-1 has-[textarea:focus-visible]:ring-input/50"
    >
      <ChipStrip>
        {skill && (
          <ContextChip
            slot="skill-inline-token"
            icon={<SkillIcon skill={skill} size={18} />}
            label={skill.name}
            onRemove={() => composer.setSkill(null)}
          />
        )}
        {notes.entries.map((note) => (
          <NoteChip key={note.id} note={note} onRemove={() => notes.toggle(note)} />
        ))}
        {folders.entries.map((folder) => (
          <FolderChip key={folder.id} folder={folder} onRemove={() => folders.toggle(folder)} />
        ))}
        {attachments.list.map((attachment) => (
          <AttachmentChip
            key={attachment.localId}
            attachment={attachment}
            onRemove={() => attachments.remove(attachment)}
          />
        ))}
      </ChipStrip>
      <textarea
        ref={composer.fieldRef}
        rows={1}
        aria-label={m.composerLabel()}
        placeholder={placeholder}
        value={composer.text}
        disabled={disabled}
        className="field-sizing-content max-h-60 min-h-6 w-full resize-none px-1 text-read outline-none placeholder:truncate placeholder:text-subtle-foreground"
        onChange={(event) => composer.setText(event.target.value)}
        onPaste={pasteFiles}
        onKeyDown={(event) => {
          if (!isSubmitKey(event)) return
          event.preventDefault()
          onSubmit()
        }}
      />
      <div className="flex items-center gap-1">
        <ComposerAddMenu composer={composer} />
        <ModelTierMenu />
        {onStop === undefined ? (
          <Button
            key="send"
            size="icon-lg"
            aria-label={m.composerSend()}
            disabled={!composer.canSubmit()}
            className="rounded-full disabled:opacity-30"
            onClick={onSubmit}
          >
            <InterfaceIconArrowUp className="size-4.5" />
          </Button>
        ) : (
          <Button
            key="stop"
            variant="secondary"
            size="icon-lg"
            aria-label={m.composerStop()}
            aria-busy={isStopping}
            className="rounded-full"
            onClick={onStop}
          >
            <span className="size-2.5 rounded-[2px] bg-current in-aria-busy:animate-pulse" />
          </Button>
        )}
      </div>
    </div>
  )
}

function AttachmentChip({ attachment, onRemove }: { attachment: ComposerAttachment; onRemove(): void }) {
  const { meta, status, progress, previewUrl, errorMessage } = attachment
  const kind = fileKindOf(meta.name, meta.mimeType)
  return (
    <ContextChip
      icon={kind === 'image' ? <img src={previewUrl} alt="" /> : <FileTypeIcon kind={kind} />}
      label={meta.name}
      detail={{ uploading: `${progress}%`, error: m.composerNotUploaded(), done: undefined }[status]}
      error={errorMessage}
      onRemove={onRemove}
    />
  )
}

function ModelTierMenu() {
  const tier = useStore(modelTier)
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-description={m.composerTier()}
        data-tip={m.composerTier()}
        render={<Button variant="ghost" className="ms-auto" />}
      >
        {TIERS[tier].name}
        <InterfaceIconChevronDown data-icon="inline-end" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuRadioGroup value={tier} onValueChange={modelTier.set}>
          {MODEL_TIERS.map((name) => (
            <DropdownMenuRadioItem key={name} value={name} closeOnClick>
              <span className="min-w-0">
                <span className="block font-medium">{TIERS[name].name}</span>
                <span className="block text-xs text-muted-foreground">{TIERS[name].description()}</span>
              </span>
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
