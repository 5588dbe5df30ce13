import { API_CODE } from '#shared/backend-api/codes'
import { textDigest } from '#shared/text/text-digest'

/** A failure with a business code, sent as HTTP 200 as clients expect. */
export class ApiRefusal extends Error {
  constructor(
    readonly code: number,
    desc?: string,
    readonly data?: unknown,
  ) {
    super(desc)
  }
}

/** A failure with an HTTP status. Its envelope repeats the status unless the details give another code. */
export class HttpRefusal extends Error {
  constructor(
    readonly status: number,
    desc?: string,
    readonly details: Record<string, unknown> = {},
  ) {
    super(desc)
  }
}

/** For a change that must not replace what its device has not seen. */
export function requireText(digest: string | undefined, text = ''): void {
  if (digest !== undefined && digest !== textDigest(text)) throw new ApiRefusal(API_CODE.textChanged)
}
