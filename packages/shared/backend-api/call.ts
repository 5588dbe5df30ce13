import { z } from 'zod'

interface CallOptions {
  readonly method: 'GET' | 'POST'
  /** Relative to the API's base URL; `{name}` is a path parameter. */
  readonly path: string
  /** Needs no access token. */
  readonly isOpen?: true
  readonly query?: z.ZodObject
  readonly body?: z.ZodType
  /** The text parts of a multipart form whose one file part is named "file". */
  readonly form?: z.ZodObject
}

export interface DataCallOptions extends CallOptions {
  /** The `data` of the answer's envelope. */
  readonly reply: z.ZodType
}

export interface StreamCallOptions extends CallOptions {
  /** The data of each event that the answer streams, by the event's name. */
  readonly events: Record<string, z.ZodType>
}

export type ApiCall = DataCallOptions | StreamCallOptions

/** The schema that a call declares for a part of its request or for its answer. */
export type CallSchema<Call, Key extends string> = Call extends { readonly [K in Key]: infer S extends z.ZodType }
  ? S
  : z.ZodVoid
type ParamName<Path> = Path extends `${string}{${infer Name}}${infer Rest}` ? Name | ParamName<Rest> : never

/** The types of a call: what its caller sends and gets. */
export type CallParams<Call extends ApiCall> = Record<ParamName<Call['path']>, string>
export type CallQuery<Call extends ApiCall> = z.input<CallSchema<Call, 'query'>>
export type CallBody<Call extends ApiCall> = z.input<CallSchema<Call, 'body'>>
export type CallForm<Call extends ApiCall> = z.input<CallSchema<Call, 'form'>>
export type CallReply<Call extends ApiCall> = z.output<CallSchema<Call, 'reply'>>

/**
 * Declares a call of the backend. Pages, core and backend take its path, types and checks from here.
 * Requests are strict, so that a misspelt field shows at once; answers may grow fields that nobody reads yet.
 */
export function defineCall<const Call extends DataCallOptions>(call: Call) {
  const envelope = z.object({
    code: z.number(),
    desc: z.string().optional().catch(undefined),
    data: call.reply as Call['reply'],
  })
  return { ...call, envelope }
}

/** Declares a call that answers with an event stream; a refusal before the first event is an ordinary envelope. */
export function defineStreamCall<const Call extends StreamCallOptions>(call: Call): Call {
  return call
}

/** The `textDigest` of the text that an edit is to replace. Any other text there is kept, with `textChanged`. */
export const replaces = z.string().optional()

/** The `data` of calls that report nothing but success; whatever a server puts there is ignored. */
export const noData = z.unknown().optional()

type UrlParts<Call extends ApiCall> = ([ParamName<Call['path']>] extends [never]
  ? { params?: undefined }
  : { params: CallParams<Call> }) &
  (Call extends { readonly query: z.ZodType } ? { query: CallQuery<Call> } : { query?: undefined })

/** The URL of a call; undefined query values are left out. */
export function callUrl<const Call extends ApiCall>(
  apiBaseUrl: string,
  call: Call,
  ...[parts]: Record<never, never> extends UrlParts<Call> ? [UrlParts<Call>?] : [UrlParts<Call>]
): string {
  const params: Record<string, string> = parts?.params ?? {}
  const path = call.path.replace(/\{(\w+)\}/g, (_, name: string) => encodeURIComponent(params[name] ?? ''))
  const query = Object.entries(parts?.query ?? {}).flatMap(([name, value]): [string, string][] =>
    value === undefined ? [] : [[name, String(value)]],
  )
  const search = query.length > 0 ? `?${new URLSearchParams(query)}` : ''
  return apiBaseUrl.replace(/\/+$/, '') + path + search
}
