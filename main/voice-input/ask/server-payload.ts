import { z } from 'zod'
import { isJsonObject, parseJson } from '#shared/recording-domain/storage/parse-json'

/** Codes and ids from a server go into reports only when they match these patterns. */
const SAFE_ERROR_CODE_PATTERN = /^[\w.:-]{1,64}$/
const SAFE_RUN_ID_PATTERN = /^[\w.:-]{1,128}$/

export type ServerPayload = Readonly<Record<string, unknown>>

/** Returns null unless the text is a JSON object. */
export function parseServerPayload(text: string): ServerPayload | null {
  const value = parseJson(text)
  return isJsonObject(value) ? value : null
}

function sanitize(value: unknown, pattern: RegExp): string | null {
  const text = typeof value === 'string' ? value.trim() : ''
  return pattern.test(text) ? text : null
}

export const sanitizeErrorCode = (value: unknown) => sanitize(value, SAFE_ERROR_CODE_PATTERN)
export const sanitizeRunId = (value: unknown) => sanitize(value, SAFE_RUN_ID_PATTERN)

/** `code` is a number in envelopes and a word in events; the other one is then named `error_code`. */
export function readBusinessCode(payload: ServerPayload | null): number | undefined {
  return [payload?.error_code, payload?.code].find((code): code is number => Number.isFinite(code))
}

export function readErrorCode(payload: ServerPayload | null): string | undefined {
  return sanitizeErrorCode(payload?.code) ?? sanitizeErrorCode(payload?.error_code) ?? undefined
}

const SELECTION_TOO_LONG_CODE = /^(?:selection|selected_?text)_too_long$/i

/** The error types that schema validators use for an overlong text. */
const selectionTooLongDetailSchema = z.object({
  loc: z.array(z.unknown()).refine((loc) => loc.includes('selected_text') || loc.includes('selectedText')),
  type: z
    .string()
    .trim()
    .toLowerCase()
    .pipe(z.enum(['string_too_long', 'too_long', 'max_length', 'too_big', 'value_error.any_str.max_length'])),
})

export function isComposeSelectionTooLongPayload(payload: ServerPayload | null): boolean {
  if (SELECTION_TOO_LONG_CODE.test(readErrorCode(payload) ?? '')) return true
  const detail = payload?.detail
  return Array.isArray(detail) && detail.some((item) => selectionTooLongDetailSchema.safeParse(item).success)
}
