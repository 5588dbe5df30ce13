import type { QueryClient } from '@tanstack/react-query'
import { ApiBusinessError, getBusinessCode } from '#renderer/foundation/http/request-errors'
import { doesServiceTake } from '#renderer/foundation/system-config'
import { API_CODE } from '#shared/backend-api/codes'
import { textDigest } from '#shared/text/text-digest'
import { bothTexts, joinTexts } from './merge-texts'

/** A text that is written in a form and stored whole. */
export interface FormText {
  readonly text: string
  /** What was stored when the form opened. */
  readonly base: string
  /** A longer text is not stored. */
  readonly maxLength?: number
  /** Another device has changed the same line, or the joined text is too long: the user says what stays. */
  showBoth(both: string, stored: string): void
}

interface TextStore<Reply> {
  /** The text as the backend has it now. */
  read(): Promise<string>
  write(text: string, versions: { readonly replaces?: string }): Promise<Reply>
}

/** Lets the backend refuse an edit when it has another text than this one, where it can. */
export function replacing(client: QueryClient, token: string, stored: string): { readonly replaces?: string } {
  return doesServiceTake(client, token, 'text_versions') ? { replaces: textDigest(stored) } : {}
}

/** The text with what other devices have changed in it. Throws when the user has to choose. */
export function joinWithStored({ text, base, maxLength = Infinity, showBoth }: FormText, stored: string): string {
  const joined = joinTexts(base, text, stored)
  if (joined !== null && joined.length <= maxLength) return joined
  showBoth(joined ?? bothTexts(text, stored), stored)
  throw new ApiBusinessError({ code: API_CODE.textChanged }, '')
}

/** Saves the text without losing what another device has written into it since the form opened. */
export async function saveFormText<Reply>(
  client: QueryClient,
  token: string,
  text: FormText,
  { read, write }: TextStore<Reply>,
): Promise<Reply> {
  const stored = await read()
  const joined = joinWithStored(text, stored)
  try {
    return await write(joined, replacing(client, token, stored))
  } catch (error) {
    // Another device was faster.
    if (getBusinessCode(error) === API_CODE.textChanged) return saveFormText(client, token, text, { read, write })
    throw error
  }
}
