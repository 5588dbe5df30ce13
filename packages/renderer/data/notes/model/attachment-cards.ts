import { TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import { extensionOfMimeType, fileExtensionOf } from '#shared/files/file-kind'
import { fileNameOfUrl } from '#shared/files/url-file-name'
import { readCoordinateSystem, readCoordinates } from '#shared/note-domain/coordinates'
import type {
  AttachmentCard,
  FileCard,
  LocationCard,
  NoteAudio,
  NoteFile,
  RecordCard,
  StoredNote,
  TranscriptionPhase,
  WebCard,
} from './note'
import type { LinkDto, LocationDto, NoteDto } from './note-dto'
import { firstText, readJsonRecord } from './stored-json'

const PHASES = new Map<number | null, TranscriptionPhase>([
  [TRANSCRIPTION_STATE.pending, 'pending'],
  [TRANSCRIPTION_STATE.transcribing, 'transcribing'],
  [TRANSCRIPTION_STATE.failed, 'failed'],
])

export function transcriptionPhaseOf(audio: NoteAudio): TranscriptionPhase | null {
  return PHASES.get(audio.transcriptionState) ?? null
}

export function buildAttachmentCards({ audioNotes, attachments, meta }: StoredNote, dto: NoteDto): AttachmentCard[] {
  // A link's audio is played from the link's card, and a short voice memo from the timeline.
  const recordings = audioNotes.filter((audio) => audio.transcriptionSourceType !== 'link' && audio.isLong)
  return [
    ...recordings.map((audio) => toRecordCard(audio, meta.title)),
    ...dto.link_list.flatMap((link) => toWebCard(link) ?? []),
    ...dto.location_list.flatMap((location) => toLocationCard(location) ?? []),
    ...attachments.files.flatMap((file) => toFileCard(file) ?? []),
  ]
}

function toRecordCard(audio: NoteAudio, noteTitle: string): RecordCard {
  const { id, duration, attachmentOrder, deleteHandle } = audio
  return {
    kind: 'record',
    id,
    audioId: id,
    title: firstText(audio.name === id ? '' : audio.name, noteTitle) ?? '',
    createdAt: audio.createTime,
    duration,
    transcriptionPhase: transcriptionPhaseOf(audio),
    attachmentOrder,
    deleteHandle,
  }
}

function toWebCard(link: LinkDto): WebCard | null {
  const id = firstText(link.deleteHandle?.fileId, link.link, link.title, link.create_time)
  if (id === undefined) return null
  const reader = readJsonRecord(link.reader)
  const url = firstText(link.link, reader.url, link.url) ?? id
  const siteName = firstText(reader.siteName) ?? null
  return {
    kind: 'web',
    id,
    title: firstText(link.title, reader.title, link.link) ?? '',
    summary: firstText(link.summary, reader.excerpt) ?? '',
    audioId: link.audioId,
    author: link.author,
    url,
    coverUrl: firstText(...link.image_list) ?? null,
    createdAt: firstText(link.create_time, reader.publishedTime) ?? '',
    siteName,
    sourceLabel: firstText(link.author, siteName, hostOf(url)) ?? '',
    attachmentOrder: link.attachmentOrder,
    deleteHandle: link.deleteHandle ?? null,
  }
}

function toLocationCard(location: LocationDto): LocationCard | null {
  const coordinates = readCoordinates(location.latitude, location.longitude)
  const address = firstText(location.address)
  const title = firstText(location.title, address, coordinates && `${coordinates.latitude},${coordinates.longitude}`)
  if (title === undefined) return null
  return {
    kind: 'location',
    id: firstText(location.id, location.deleteHandle?.fileId) ?? title,
    title,
    address: address === undefined || address === title ? null : address,
    latitude: coordinates?.latitude ?? null,
    longitude: coordinates?.longitude ?? null,
    coordinateSystem: readCoordinateSystem(location.coordinateSystem),
    coverUrl: location.coverUrl || null,
    createdAt: location.createdAt,
    attachmentOrder: location.attachmentOrder,
    deleteHandle: location.deleteHandle ?? null,
  }
}

function toFileCard({ name, ...file }: NoteFile): FileCard | null {
  const url = file.url.trim()
  if (url === '') return null
  const nameInUrl = fileNameOfUrl(url)
  const extension = firstText(
    file.fileExt?.replace(/^\./, ''),
    fileExtensionOf(nameInUrl),
    extensionOfMimeType(file.mimeType ?? ''),
  )
  const derivedTitle = extension && !fileExtensionOf(nameInUrl) ? `${nameInUrl}.${extension}` : nameInUrl
  return {
    ...file,
    kind: 'file',
    id: firstText(file.id) ?? url,
    title: firstText(file.documentTitle, name) ?? derivedTitle,
    meta: extension?.toUpperCase() ?? '',
    url,
  }
}

function hostOf(url: string): string {
  return URL.canParse(url) ? new URL(url).hostname.replace(/^www\./, '') : ''
}
