/*
 * Converts a note from the backend into the flat record that the renderer works with.
 * `adaptNoteDetail` first indexes the attachments, then builds the images and a context of URLs
 * and contact names. The memos are read against that context, and the audio list is derived from
 * them, so this order has to stay. The other items look up their attachment in the same index to
 * fill in what they lack. Whether the note is marked as split decides which audios are listed and
 * whether `content` is used.
 */
import type { DocumentDetail, LinkDetail, NoteDetail } from '#shared/backend-api/note-detail'
import { readCoordinateSystem, readCoordinates } from '#shared/note-domain/coordinates'
import {
  adaptAudio,
  adaptLinkAudio,
  adaptMemo,
  carriesAudio,
  type DetailContext,
  mergeMemoIntoAudio,
  toMemoAudio,
} from './adapt-speech'
import { type AttachmentIndex, attachedOf, buildAttachmentIndex } from './attachment-index'
import type { NoteFile } from './note'
import type { AudioDto, ImageDto, LinkDto, LocationDto, MemoDto, NoteDto } from './note-dto'
import { firstText, readJsonRecord } from './stored-json'

/** Flattens the backend's typed lists into one record. Malformed items get defaults; nothing throws. */
export function adaptNoteDetail(detail: NoteDetail): NoteDto {
  const { title = '', createTime = '', documentDetails = [], linkDetails = [] } = detail
  const index = buildAttachmentIndex(detail.attachmentDetails)
  const imageFiles = (detail.imageDetails ?? []).map(({ id = '', fileUrl }): ImageDto => {
    const entry = index.get(id.trim())
    return { id, fileUrl: firstText(fileUrl, entry?.url) ?? '', createdAt: createTime, ...attachedOf(entry) }
  })
  // Images come last in the URL table, so an id in both lists gets the image's URL. Entries
  // without a URL are left out, or an empty one could replace a usable one.
  const context: DetailContext = {
    title,
    index,
    urlTable: new Map([
      ...[...index.values()].flatMap(({ id, url }) => (url ? [[id, url] as const] : [])),
      ...imageFiles.flatMap(({ id, fileUrl }) => (fileUrl ? [[id.trim(), fileUrl] as const] : [])),
    ]),
    contacts: new Map(detail.contacts?.map(({ contactId, name }) => [contactId, name])),
  }
  const memos = (detail.memoDetails ?? []).map((memo) => adaptMemo(memo, context))
  // After the split the memos hold the text; `content` is then a copy for older clients.
  const isSplit = Boolean(readJsonRecord(detail.noteFields?.metaData).afterMemoSplit)
  // Locations arrive among the documents. They are filtered before the mapping, so the positions
  // in fallback ids count within each resulting list.
  const isLocation = (document: DocumentDetail) => document.type === 'location'

  // A note marked as split but without memos keeps its `content` and stays editable there, as its
  // text would otherwise appear nowhere.
  return {
    title,
    summary: detail.summary ?? '',
    content: isSplit && memos.length > 0 ? '' : (detail.content ?? ''),
    contentEditTarget: isSplit && memos.length > 0 ? null : 'noteContent',
    type: detail.type ?? '',
    source: detail.source || null,
    state: detail.state,
    isPinned: detail.isPinned,
    isTrashed: detail.isTrashed,
    color: null,
    tags: detail.tags ?? [],
    queries: (detail.query_items ?? detail.queries ?? []).flatMap((query) => firstText(query) ?? []),
    parentId: detail.parentId || null,
    folderId: detail.folderId || null,
    folderName: detail.folderName || null,
    create_time: createTime,
    updateTime: detail.updateTime ?? '',
    imageFiles,
    attachmentFiles: documentDetails
      .filter((document) => !isLocation(document))
      .map((document, position) => adaptFile(document, position, index)),
    location_list: documentDetails.filter(isLocation).map((place, position) => adaptLocation(place, position, index)),
    link_list: linkDetails.map((link) => adaptLink(link, index)),
    audio_list: [
      ...adaptOwnAudios(detail, memos, isSplit, context),
      ...linkDetails.filter(({ audioId }) => firstText(audioId)).map((link) => adaptLinkAudio(link, context)),
    ],
    memo_list: memos,
    chat_list: detail.chatDetails ?? [],
  }
}

/**
 * Joins the listed audios with those the memos carry. With `a` and `b` listed and memos for `b`
 * and `c`, an unsplit note gives `a, b, c`. A split one gives `b, c` in the order of the memos,
 * and `a` drops out because no memo stands for it. In both, `b` is the listed audio with its memo
 * merged in.
 */
function adaptOwnAudios(detail: NoteDetail, memos: MemoDto[], isSplit: boolean, context: DetailContext): AudioDto[] {
  // The position counts memos without audio as well, so `memo-audio-2` belongs to the third memo
  // of the note.
  const ofMemos = memos.flatMap((memo, position) =>
    carriesAudio(memo) ? toMemoAudio(memo, position, context.title) : [],
  )
  const listed = (detail.audioDetails ?? []).map((audio) =>
    mergeMemoIntoAudio(
      adaptAudio(audio, context),
      memos.find(({ id }) => id === audio.audioId),
    ),
  )
  const findListed = ({ id }: AudioDto) => listed.find((audio) => audio.id === id)
  if (isSplit) return ofMemos.map((audio) => findListed(audio) ?? audio)
  return [...listed, ...ofMemos.filter((audio) => findListed(audio) === undefined)]
}

function adaptLink(link: LinkDetail, index: AttachmentIndex): LinkDto {
  // `link.link` may hold an attachment's id or its URL, so the values are searched instead of the
  // keys. The check for a missing `link.link` comes first, since undefined would equal the URL of
  // an entry that has none.
  const entry = [...index.values()].find(({ id, url }) => link.link && (id === link.link || url === link.link))
  return {
    audioId: firstText(link.audioId),
    state: link.state ?? null,
    author: link.author || null,
    link: link.link || null,
    url: link.url || null,
    type: link.type || null,
    title: link.title || null,
    summary: link.summary || null,
    reader: link.reader || null,
    text: link.text || null,
    image_list: (link.image_list ?? []).map((image) => index.get(image)?.url ?? image),
    create_time: link.createTime ?? '',
    ...attachedOf(entry),
  }
}

function adaptFile(document: DocumentDetail, position: number, index: AttachmentIndex): NoteFile {
  // The position supplies an id when the document has none: the first file becomes `attachment-0`.
  // Such an id changes when the order does.
  const id = firstText(document.documentId, document.fileId) ?? `attachment-${position}`
  const entry = index.get(id)
  // `attachedOf` is spread last, so a `deleteHandle` it returns replaces the null.
  return {
    id,
    name: document.name || undefined,
    url: firstText(document.url, entry?.url) ?? '',
    createdAt: document.createTime || entry?.createTime || '',
    fileExt: document.fileExt || entry?.fileExt || null,
    mimeType: document.mimeType || entry?.mimeType || null,
    documentTitle: document.title || undefined,
    author: document.author || undefined,
    summary: document.summary || undefined,
    deleteHandle: null,
    ...attachedOf(entry),
  }
}

function adaptLocation(document: DocumentDetail, position: number, index: AttachmentIndex): LocationDto {
  const id = firstText(document.documentId, document.fileId) ?? `location-${position}`
  const entry = index.get(id)
  const metadata = readJsonRecord(document.metadata)
  const coordinates = readCoordinates(toNumber(metadata.latitude), toNumber(metadata.longitude))
  // The system is stored under one of three keys, tried in this order, and is lowercased below so
  // that `GCJ02` reads as `gcj02`.
  const system = firstText(metadata.coordinate_system, metadata.coordinateSystem, metadata.coord_type)
  return {
    id,
    title: document.title || document.name || '',
    address: firstText(metadata.address) ?? null,
    latitude: coordinates?.latitude ?? null,
    longitude: coordinates?.longitude ?? null,
    coordinateSystem: readCoordinateSystem(system?.toLowerCase()),
    coverUrl: firstText(document.url, entry?.url) ?? '',
    createdAt: document.createTime || entry?.createTime || '',
    ...attachedOf(entry),
  }
}

/**
 * Turns text such as `12.5` into a number. A value without text is passed on as it is, because
 * `Number` would make 0 of null or an empty string, and 0 is a valid coordinate.
 */
function toNumber(value: unknown): unknown {
  return firstText(value) === undefined ? value : Number(value)
}
