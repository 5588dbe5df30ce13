/*
 * Turns the backend's memos, audios and links with audio into the renderer's memo and audio
 * records. `adaptSpeech` reads the fields they share against the note's context, and each adapter
 * adds its own. A memo that carries audio then becomes an audio record through `toMemoAudio`, or
 * is laid over the listed audio with its id by `mergeMemoIntoAudio`. The `transcriptionSource`
 * fields keep track of the item that the transcription belongs to.
 */
import type { AudioDetail, LinkDetail, MemoDetail, SpeechDetail } from '#shared/backend-api/note-detail'
import { stripMarkdownSummary } from '../markdown-summary'
import { type AttachmentIndex, attachedOf } from './attachment-index'
import { normalizeMarker, type UrlTable } from './markers'
import type { AudioDto, MemoDto } from './note-dto'
import { firstText, readJsonRecord } from './stored-json'

/**
 * Limits a name taken from the summary; a stored name or title keeps its full length.
 */
const MAX_NAME_LENGTH = 100

/** What the items of one note are read against. */
export interface DetailContext {
  readonly title: string
  readonly index: AttachmentIndex
  readonly urlTable: UrlTable
  /** Contact id to name. */
  readonly contacts: ReadonlyMap<string, string>
}

/** Reads a record or its JSON text; keys and values are trimmed, and empty ones dropped. */
function normalizeSpeakerMap(value: unknown): Record<string, string> {
  // Null is replaced before `String`, which would turn it into the name `null`.
  const entries = Object.entries(readJsonRecord(value)).map(([key, name]) => [key.trim(), String(name ?? '').trim()])
  return Object.fromEntries(entries.filter((entry) => entry.every(Boolean)))
}

function adaptSpeech(id: string, detail: SpeechDetail, { index, urlTable, contacts }: DetailContext) {
  const entry = index.get(id)
  const speakerContactMap = normalizeSpeakerMap(detail.speakers)
  // With speakers `{ "1": "c7", "2": "c8" }` and just `c7` among the contacts, `speakers` names
  // speaker 1 alone, while `speakerContactMap` keeps both ids.
  const speakers = Object.entries(speakerContactMap).flatMap(([speaker, contactId]) => {
    const name = contacts.get(contactId)
    return name ? [[speaker, name] as const] : []
  })
  // Empty texts become null, so that `??` in `mergeMemoIntoAudio` falls back to the audio's value.
  return {
    id,
    text: detail.text || null,
    summary: detail.summary || null,
    fileUrl: firstText(detail.url, entry?.url) ?? '',
    is_long: detail.isLong,
    audio_content_type: detail.audioContentType || null,
    markers: detail.markers?.map((marker, position) => normalizeMarker(marker, position, urlTable)),
    sentences: detail.sentences,
    modified_sentences: detail.modifiedSentences,
    translatedSentences: detail.translatedSentences,
    speakers: Object.fromEntries(speakers),
    speakerContactMap,
    transcriptionDurationExceeded: detail.transcriptionDurationExceeded,
    ...attachedOf(entry),
  }
}

export function adaptMemo(detail: MemoDetail, context: DetailContext): MemoDto {
  // Picks the first field that is present, even if it is empty: `content: ''` beside an
  // `originalContent` stays empty, so text the user has cleared does not return. `contentSource`
  // remembers which field was read.
  const contentSource = (['content', 'originalContent'] as const).find((field) => detail[field] !== undefined)
  return {
    ...adaptSpeech(detail.memoId ?? '', detail, context),
    content: (contentSource && detail[contentSource]) ?? '',
    contentSource,
    canAiComplete: detail.canAiComplete === true,
    color: detail.color || null,
    title: detail.title || null,
    name: detail.name || null,
    tags: [...new Set(detail.tags)],
    create_time: detail.editTime ?? '',
    duration: detail.duration ?? null,
    version: detail.version ?? null,
    state: detail.state ?? null,
  }
}

export function adaptAudio(detail: AudioDetail, context: DetailContext): AudioDto {
  const id = detail.audioId ?? ''
  return {
    ...adaptSpeech(id, detail, context),
    name: firstText(context.title) ?? id,
    title: null,
    create_time: detail.createTime ?? '',
    duration: detail.duration ?? 0,
    play_position: 0,
  }
}

export function adaptLinkAudio(link: LinkDetail, context: DetailContext): AudioDto {
  // The link's `url` leads to the page, not to the audio.
  const audio = adaptAudio({ ...link, url: undefined }, context)
  // These fields follow the spread to override what `adaptAudio` derived from the note; a
  // `deleteHandle` from the attachment is cleared.
  return {
    ...audio,
    name: link.name || link.title || audio.name,
    title: link.title || null,
    play_position: link.playPosition ?? 0,
    transcriptionState: link.state ?? null,
    transcriptionSourceId: audio.id,
    transcriptionSourceType: 'link',
    deleteHandle: undefined,
  }
}

/**
 * A positive duration is enough, so a memo of 12 seconds without a file URL still gets an audio
 * record.
 */
export function carriesAudio(memo: MemoDto): boolean {
  return memo.fileUrl !== '' || (memo.duration ?? 0) > 0
}

export function memoAudioId(memo: MemoDto, position: number): string {
  // `||` and not `??`, because `adaptMemo` gives an empty string to a memo without an id.
  return memo.id || `memo-audio-${position}`
}

/**
 * Returns undefined when the memo has no name of its own, and leaves the fallback to the caller:
 * the note's title in `toMemoAudio`, the audio's name in the merge.
 */
function ownNameOf({ name, title, summary }: MemoDto): string | undefined {
  return firstText(name, title, stripMarkdownSummary(summary ?? '', MAX_NAME_LENGTH))
}

export function toMemoAudio(memo: MemoDto, position: number, noteTitle: string): AudioDto {
  // Takes out the fields that an audio record does not carry over; `state` and `version` return
  // below under other names.
  const { content, contentSource, canAiComplete, color, tags, state, version, ...speech } = memo
  const id = memoAudioId(memo, position)
  return {
    ...speech,
    id,
    name: firstText(ownNameOf(memo), noteTitle) ?? id,
    duration: memo.duration ?? 0,
    play_position: 0,
    transcriptionState: state,
    memoVersion: version,
    transcriptionSourceId: id,
    transcriptionSourceType: 'memo',
  }
}

/** The memo holds what the user changed; the audio holds the file. */
export function mergeMemoIntoAudio(audio: AudioDto, memo: MemoDto | undefined): AudioDto {
  // An empty id stands for a missing one and identifies nothing, so such a memo must not be
  // merged.
  if (memo === undefined || memo.id === '') return audio
  // Most fields take the memo's value unless it is null or undefined. An empty `sentences` list
  // does not displace the audio's, whereas an empty `modified_sentences` does. Speakers are merged
  // by key: `{ 1: A, 2: B }` with the memo's `{ 2: C }` gives `{ 1: A, 2: C }`. Duration and file
  // URL go the other way, and the memo just fills them in when the audio has none.
  return {
    ...audio,
    name: ownNameOf(memo) ?? audio.name,
    title: memo.title ?? audio.title,
    summary: memo.summary ?? audio.summary,
    text: memo.text ?? audio.text,
    create_time: memo.create_time || audio.create_time,
    sentences: memo.sentences?.length ? memo.sentences : audio.sentences,
    modified_sentences: memo.modified_sentences ?? audio.modified_sentences,
    markers: memo.markers ?? audio.markers,
    translatedSentences: memo.translatedSentences ?? audio.translatedSentences,
    is_long: memo.is_long ?? audio.is_long,
    speakers: { ...audio.speakers, ...memo.speakers },
    speakerContactMap: { ...audio.speakerContactMap, ...memo.speakerContactMap },
    transcriptionState: memo.state ?? audio.transcriptionState,
    transcriptionDurationExceeded: memo.transcriptionDurationExceeded ?? audio.transcriptionDurationExceeded,
    transcriptionSourceId: memo.id,
    transcriptionSourceType: 'memo',
    memoVersion: memo.version ?? audio.memoVersion,
    duration: audio.duration > 0 ? audio.duration : (memo.duration ?? 0),
    audio_content_type: memo.audio_content_type ?? audio.audio_content_type,
    fileUrl: audio.fileUrl || memo.fileUrl,
  }
}
