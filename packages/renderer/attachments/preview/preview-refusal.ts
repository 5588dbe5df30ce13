export type PreviewRefusal = 'protected' | 'too-long'

/** Why a reader refused a file. Errors of workers and libraries have nothing but their message to tell it by. */
export function refusalOf(error: unknown): PreviewRefusal | null {
  const text = error instanceof Error ? error.message : ''
  if (/password/i.test(text)) return 'protected'
  return text.includes('too large') ? 'too-long' : null
}
