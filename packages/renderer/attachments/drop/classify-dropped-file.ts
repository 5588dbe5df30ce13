import { type AttachmentSizeLimits, type UploadCandidate, uploadRules } from '#renderer/data/notes/upload-rules'
import { uploadVideoRefused } from '#renderer/messages/uploads'
import type { FileParam } from '#shared/backend-api/notes'
import { fileExtensionOf, fileKindOf, mimeTypeOf } from '#shared/files/file-kind'

interface FileClass {
  readonly kind: 'image' | 'video' | 'audio' | 'pdf' | 'document'
  readonly uploadType: 'image' | 'video' | 'audio' | 'document'
  readonly noteFileParamType: FileParam['type']
}

export interface ClassifiedFile extends FileClass {
  readonly file: File
}

export function classifyDroppedFile(file: File, limits?: AttachmentSizeLimits): ClassifiedFile {
  return { file, ...classOf(file, limits) }
}

/** Why a note cannot take the file, in the user's words; null when it can. */
export function validateDroppedFile(file: UploadCandidate, limits: AttachmentSizeLimits): string | null {
  const { kind, uploadType } = classOf(file, limits)
  return kind === 'video' ? uploadVideoRefused() : uploadRules.validate(file, limits, uploadType)
}

/** For audio that cannot be converted. */
export function asPlainFile({ file }: ClassifiedFile): ClassifiedFile {
  return { file, kind: 'document', uploadType: 'document', noteFileParamType: 'document' }
}

/** What a note says about a file besides its content. */
export interface DocumentMetadata {
  readonly title?: string
}

export function readDocumentMetadata({ kind, file }: ClassifiedFile): DocumentMetadata {
  if (kind === 'image') return {}
  // Audio is converted, so its extension no longer applies.
  return { title: kind === 'audio' ? nameWithoutExtension(file.name) : file.name }
}

export function nameWithoutExtension(name: string): string {
  return name.replace(/(?<=.)\.[^.]+$/, '')
}

function classOf({ name, type = '' }: UploadCandidate, limits: AttachmentSizeLimits | undefined): FileClass {
  const rule = limits && uploadRules.find(limits, name)
  // WebM and MP4 files that hold only sound say so by their type.
  const kind = type.startsWith('audio/') ? 'audio' : fileKindOf(name, type)
  const asDocument = { uploadType: 'document', noteFileParamType: 'document' } as const
  if (rule !== undefined && rule.type !== 'image') {
    return { ...asDocument, kind: fileExtensionOf(name) === 'pdf' ? 'pdf' : 'document' }
  }
  if (rule !== undefined || kind === 'image') return { kind: 'image', uploadType: 'image', noteFileParamType: 'image' }
  if (kind === 'audio') return { kind, uploadType: kind, noteFileParamType: kind }
  if (kind === 'video') return { ...asDocument, kind: mimeTypeOf(name) ? 'video' : 'document', uploadType: 'video' }
  return { ...asDocument, kind: kind === 'pdf' ? 'pdf' : 'document' }
}
