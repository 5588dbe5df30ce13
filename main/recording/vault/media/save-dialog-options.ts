import path from 'node:path'
import type { SaveDialogOptions } from 'electron'
import type { MediaKind } from '#shared/ipc/recording-vault'

const FORMATS = {
  'pcm-as-wav': { name: 'WAV Audio', extension: 'wav' },
  m4a: { name: 'M4A Audio', extension: 'm4a' },
} as const

export function sanitizeExportFileName(suggestion: string, kind: MediaKind): string {
  const suffix = `.${FORMATS[kind].extension}`
  const lastSegment = suggestion.trim().split(/[/\\]/).findLast(Boolean) ?? ''
  const printable = [...lastSegment].filter((character) => character >= ' ' && character !== '\x7f').join('')
  const name = printable.replace(/[<>:"|?*]/g, '_').trim()
  if (['', '.', '..'].includes(name)) return `recording${suffix}`
  return name.toLowerCase().endsWith(suffix) ? name : name + suffix
}

export function buildSaveDialogOptions(suggestion: string, kind: MediaKind, directory = ''): SaveDialogOptions {
  const { name, extension } = FORMATS[kind]
  return {
    defaultPath: path.join(directory, sanitizeExportFileName(suggestion, kind)),
    filters: [{ name, extensions: [extension] }],
  }
}
