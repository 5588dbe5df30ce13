import { createMapper, type MapperContext } from '#renderer/foundation/http/create-mapper'
import { memoAudioId } from './adapt-speech'
import { buildAttachmentCards } from './attachment-cards'
import { buildAttachmentImages } from './markers'
import {
  NOTE_CONTENT_ENTRY_ID,
  type Note,
  type NoteAudio,
  type NoteMemo,
  type NoteMeta,
  type StoredNote,
  storedNoteSchema,
  type TimelineEntry,
} from './note'
import type { AudioDto, MemoDto, NoteDto } from './note-dto'
import { firstText, readJsonList } from './stored-json'
import { deriveTranslatedSentences, normalizeTranscriptSentences } from './transcript-sentences'

const mapStoredNote = createMapper<NoteDto, StoredNote>({
  name: 'NoteDto → Note',
  target: storedNoteSchema,
  fields: {
    meta: mapMeta,
    content: (dto) => dto.content,
    queries: (dto) => dto.queries,
    audioNotes: (dto) => dto.audio_list.map(mapAudio),
    memos: (dto) => dto.memo_list.map(mapMemo),
    chat: (dto) =>
      dto.chat_list.flatMap(({ id, type, title, content, createTime = '' }) =>
        type === 'markdown' && id && content ? { id, title: title || null, content, createdAt: createTime } : [],
      ),
    attachments: (dto) => ({
      images: dto.imageFiles.flatMap(({ fileUrl, deleteHandle = null, ...image }) =>
        image.id && fileUrl ? { ...image, url: fileUrl, fileId: image.id.trim(), deleteHandle } : [],
      ),
      files: dto.attachmentFiles.filter(({ url }) => url),
    }),
  },
})

export function mapNoteDto(dto: NoteDto, context?: MapperContext): Note {
  const stored = mapStoredNote(dto, context)
  const { audioNotes, attachments } = stored
  // A memo and the audio list share one record.
  const memos = stored.memos.map((memo) => ({ ...memo, audio: audioNotes.find(({ id }) => id === memo.id) ?? null }))
  return {
    ...stored,
    memos,
    attachments: {
      images: buildAttachmentImages(attachments.images, audioNotes),
      files: attachments.files,
      cards: buildAttachmentCards(stored, dto),
    },
    timeline: [...noteContentEntries({ ...stored, memos }, dto), ...memos.map(toTimelineEntry)],
  }
}

export function toTimelineEntry({ id, content, createdAt, audio, color }: NoteMemo): TimelineEntry {
  return { id, content, editedAt: createdAt, hasAudio: audio !== null, audio, color }
}

function noteContentEntries({ meta, content, audioNotes, memos }: StoredNote, dto: NoteDto): TimelineEntry[] {
  const audio = audioNotes.find(({ id }) => !dto.link_list.some(({ audioId }) => audioId === id)) ?? null
  // An audio without a file and without a length is a leftover that nothing can play.
  const hasAudio = audio !== null && (audio.fileUrl !== '' || audio.duration > 0)
  const isClaimed = memos.some((memo) => memo.audio === audio)
  if (content.trim() === '' && (!hasAudio || isClaimed)) return []
  const entry = {
    id: NOTE_CONTENT_ENTRY_ID,
    content: firstText(content, audio?.name, meta.title) ?? '',
    editedAt: meta.createTime,
    hasAudio,
    audio,
    color: meta.color,
  }
  return [dto.contentEditTarget === null ? entry : { ...entry, editTarget: dto.contentEditTarget }]
}

function mapMeta(dto: NoteDto): NoteMeta {
  const { title, summary, updateTime, source, color, tags, folderName } = dto
  return {
    title,
    summary,
    createTime: dto.create_time,
    updateTime,
    source,
    color,
    tags,
    type: dto.type || null,
    state: dto.state ?? null,
    isPinned: dto.isPinned === true,
    isTrashed: dto.isTrashed === true,
    parentId: dto.parentId ?? dto.folderId,
    folderName,
  }
}

function mapMemo(memo: MemoDto, position: number): NoteMemo {
  const { title, summary, content, contentSource, color, tags, state, canAiComplete } = memo
  const id = memoAudioId(memo, position)
  const createdAt = memo.create_time
  return { id, title, summary, content, contentSource, createdAt, color, tags, audio: null, state, canAiComplete }
}

function mapAudio(audio: AudioDto): NoteAudio {
  const { id, name, title, duration, fileUrl, speakerContactMap, attachmentOrder, sentences = [] } = audio
  return {
    id,
    name,
    title,
    text: audio.text ?? '',
    summary: audio.summary ?? '',
    createTime: audio.create_time,
    duration,
    isLong: audio.is_long === true,
    contentType: audio.audio_content_type,
    fileUrl,
    playPosition: audio.play_position,
    markers: audio.markers ?? [],
    rawSentences: sentences,
    sentences: normalizeTranscriptSentences(sentences, id),
    modifiedSentences: audio.modified_sentences ? readJsonList(audio.modified_sentences) : [],
    rawTranslatedSentences: readJsonList(audio.translatedSentences) ?? [],
    translatedSentences: deriveTranslatedSentences(audio.translatedSentences),
    speakerMap: audio.speakers,
    speakerContactMap,
    transcriptionState: audio.transcriptionState ?? null,
    transcriptionDurationExceeded: audio.transcriptionDurationExceeded === true,
    transcriptionSourceId: audio.transcriptionSourceId ?? null,
    transcriptionSourceType: audio.transcriptionSourceType ?? null,
    memoVersion: audio.memoVersion ?? null,
    attachmentOrder,
    deleteHandle: audio.deleteHandle ?? null,
  }
}
