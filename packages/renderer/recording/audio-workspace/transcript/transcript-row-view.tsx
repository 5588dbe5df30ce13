import { memo } from 'react'
import { formatPlaybackTime } from '#renderer/data/notes/formats'
import type { NoteMarker } from '#renderer/data/notes/model/note'
import {
  MaterialSymbolIconFlag,
  MaterialSymbolIconFlagFilled,
  MaterialSymbolIconGraphicEq,
} from '#renderer/icons/audio-icons'
import * as m from '#renderer/messages/audio-workspace'
import { useLocale } from '#renderer/messages/locale'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { MarkerImages, type OnPreviewImage } from '../markers/marker-images'
import { SpeakerChip } from '../speakers/speaker-chip'
import type { Speakers } from '../speakers/use-speakers'
import type { SentenceKind } from './edit-model'
import { EditableSentenceText } from './editable-sentence-text'
import type { TranscriptPart, TranscriptRow } from './segments'
import { TranscriptSaveStatus } from './transcript-save-status'
import type { TranscriptRevisions } from './use-transcript-revisions'

/** What all rows share. */
export interface TranscriptRowContext {
  readonly editing: Pick<TranscriptRevisions, 'drafts' | 'editableIds' | 'change' | 'save'>
  readonly speakers: Speakers
  /** Translations are shown under their originals. */
  readonly translating: boolean
  onPlayFrom(seconds: number): void
  onMarkerSelect(marker: NoteMarker): void
  /** Absent when the audio is read-only. */
  onCreateMarker?(seconds: number): void
  onPreviewImage: OnPreviewImage
}

interface TranscriptRowViewProps {
  row: TranscriptRow
  context: TranscriptRowContext
  activePartId: string | null
  onPartSelect(part: TranscriptPart): void
}

export const TranscriptRowView = memo(function TranscriptRowView(props: TranscriptRowViewProps) {
  useLocale()
  const { row, context, activePartId, onPartSelect } = props
  const { editing } = context
  const time = formatPlaybackTime(row.startSeconds)
  const drafts = editing.drafts.filter(({ partId }) => row.parts.some(({ id }) => id === partId))
  return (
    <div className="group/row ps-7.5">
      <div className="flex h-6 items-center gap-0.5 text-xs">
        <SpeakerChip speakerId={row.speakerId} speakers={context.speakers} />
        <Button
          variant="ghost"
          size="sm"
          aria-label={m.audioPlayFrom({ time })}
          className="px-1 font-normal text-subtle-foreground tabular-nums"
          onClick={() => context.onPlayFrom(row.startSeconds)}
        >
          {time}
        </Button>
        <MarkerFlag row={row} context={context} />
      </div>
      <div className="flex flex-col gap-1">
        {row.parts.map((part) => (
          <TranscriptLine
            key={part.id}
            part={part}
            context={context}
            isActive={part.id === activePartId}
            onSelect={onPartSelect}
          />
        ))}
      </div>
      <div className="flex flex-wrap gap-2 not-empty:mt-2">
        {row.markers.map((marker) => (
          <MarkerImages
            key={marker.id}
            marker={marker}
            className="tsent-shot h-16 w-24"
            onPreview={context.onPreviewImage}
          />
        ))}
      </div>
      <TranscriptSaveStatus drafts={drafts} save={editing.save} />
    </div>
  )
})

function MarkerFlag({ row, context }: Pick<TranscriptRowViewProps, 'row' | 'context'>) {
  const [marker] = row.markers
  if (marker === undefined && context.onCreateMarker === undefined) return null
  const label = marker ? m.markShow() : m.markAdd()
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={label}
      data-tip={marker?.text || label}
      className={
        marker
          ? 'text-brand hover:text-brand'
          : 'opacity-0 group-focus-within/row:opacity-100 group-hover/row:opacity-100 pointer-coarse:opacity-100'
      }
      onClick={() => (marker ? context.onMarkerSelect(marker) : context.onCreateMarker?.(row.startSeconds))}
    >
      {marker ? <MaterialSymbolIconFlagFilled className="size-4" /> : <MaterialSymbolIconFlag className="size-4" />}
    </Button>
  )
}

interface TranscriptLineProps {
  part: TranscriptPart
  context: TranscriptRowContext
  isActive: boolean
  onSelect(part: TranscriptPart): void
}

function TranscriptLine({ part, context, isActive, onSelect }: TranscriptLineProps) {
  const { editing, translating } = context
  const isTranslated =
    translating && (part.translatedText !== undefined || editing.editableIds.translation.has(part.id))
  const mainLook = joinClassNames('text-read/6', isActive && 'bg-brand/14')

  const sentence = (kind: SentenceKind, stored: string, className: string) => (
    <EditableSentenceText
      kind={kind}
      text={editing.drafts.find((draft) => draft.partId === part.id && draft.kind === kind)?.text ?? stored}
      editable={editing.editableIds[kind].has(part.id)}
      className={className}
      onChange={(text) => editing.change(part.id, text, kind)}
      onSave={() => void editing.save(part.id, kind)}
    />
  )

  return (
    // biome-ignore lint/a11y: the keyboard jumps with the row's time button and the player
    <div
      data-part-id={part.id}
      data-active={isActive || undefined}
      aria-current={isActive || undefined}
      className="relative cursor-pointer"
      // Selecting text ends with a click too.
      onClick={({ detail }) => detail <= 1 && getSelection()?.type !== 'Range' && onSelect(part)}
    >
      {isActive && (
        <MaterialSymbolIconGraphicEq
          className={joinClassNames('absolute -start-6.75 size-3.5 text-brand', isTranslated ? 'top-6.25' : 'top-1.25')}
        />
      )}
      {sentence('original', part.text, isTranslated ? 'text-row/5 text-muted-foreground' : mainLook)}
      {isTranslated && sentence('translation', part.translatedText ?? '', mainLook)}
    </div>
  )
}
