import type { NoteDetail } from '#shared/backend-api/note-detail'
import type { CoordinateSystem } from '#shared/note-domain/coordinates'
import type { DeleteHandle, NoteFile, NoteMarker } from './note'

/** What the attachment index knows of an item. */
export interface Attached {
  readonly attachmentOrder?: number
  readonly deleteHandle?: DeleteHandle
}

/** What memos and audios have in common. */
interface SpeechDto extends Attached {
  readonly id: string
  readonly title: string | null
  readonly text: string | null
  readonly summary: string | null
  readonly create_time: string
  readonly fileUrl: string
  readonly is_long?: boolean
  readonly audio_content_type: string | null
  readonly markers?: NoteMarker[]
  readonly sentences?: unknown[]
  readonly modified_sentences?: unknown
  readonly translatedSentences?: unknown
  readonly speakers: Record<string, string>
  readonly speakerContactMap: Record<string, string>
  readonly transcriptionDurationExceeded?: boolean
}

export interface AudioDto extends SpeechDto {
  readonly name: string
  readonly duration: number
  readonly play_position: number
  readonly transcriptionState?: number | null
  readonly transcriptionSourceId?: string
  readonly transcriptionSourceType?: 'memo' | 'link'
  readonly memoVersion?: number | null
}

export interface MemoDto extends SpeechDto {
  readonly name: string | null
  readonly content: string
  readonly contentSource?: 'content' | 'originalContent'
  readonly canAiComplete: boolean
  readonly color: string | null
  readonly tags: string[]
  readonly duration: number | null
  readonly version: number | null
  readonly state: number | null
}

export interface LinkDto extends Attached {
  readonly audioId?: string
  readonly state: number | null
  readonly author: string | null
  readonly link: string | null
  readonly url: string | null
  readonly type: string | null
  readonly title: string | null
  readonly summary: string | null
  readonly reader: string | null
  readonly text: string | null
  readonly image_list: string[]
  readonly create_time: string
}

export interface LocationDto extends Attached {
  readonly id: string
  readonly title: string
  readonly address: string | null
  readonly latitude: number | null
  readonly longitude: number | null
  readonly coordinateSystem: CoordinateSystem | null
  readonly coverUrl: string
  readonly createdAt: string
}

export interface ImageDto extends Attached {
  readonly id: string
  readonly fileUrl: string
  readonly createdAt: string
}

/** A note as one flat record: the step between the backend's typed lists and the page's `Note`. */
export interface NoteDto {
  readonly title: string
  readonly summary: string
  readonly content: string
  readonly contentEditTarget: 'noteContent' | null
  readonly type: string
  readonly source: string | null
  readonly state?: number
  readonly isPinned?: boolean
  readonly isTrashed?: boolean
  readonly color: string | null
  readonly tags: string[]
  readonly queries: string[]
  readonly parentId: string | null
  readonly folderId: string | null
  readonly folderName: string | null
  readonly create_time: string
  readonly updateTime: string
  readonly imageFiles: ImageDto[]
  readonly attachmentFiles: NoteFile[]
  readonly link_list: LinkDto[]
  readonly location_list: LocationDto[]
  readonly audio_list: AudioDto[]
  readonly memo_list: MemoDto[]
  readonly chat_list: NonNullable<NoteDetail['chatDetails']>
}
