import {
  type BackendAnswer,
  type BackendCall,
  type BackendRequest,
  requestBackend,
} from '#renderer/foundation/http/call-backend'
import type { HttpRequestOptions } from '#renderer/foundation/http/create-http-request'
import type { CallBody } from '#shared/backend-api/call'
import { normalizeNoteApiError } from './note-errors'

export type NoteRequestOptions = Pick<
  HttpRequestOptions,
  'signal' | 'timeoutMs' | 'reportErrors' | 'fetchErrorReporting'
>

interface NoteEndpointRequest<Call extends BackendCall> extends NoteRequestOptions {
  readonly token: string
  /** By which the backend knows the change again. */
  readonly key?: string | undefined
  readonly body: CallBody<Call>
  /** Becomes the `userMessage` of a `NoteApiError`. */
  readonly errorMessage: string
  /** Lets the transport report business codes. By default that is left to the caller. */
  readonly reportBusinessErrors?: boolean
  readonly domain?: string
}

/** Posts to the note API. A body that fails its schema throws before anything is sent. */
export async function postNoteEndpoint<Call extends BackendCall>(
  call: Call,
  { body, errorMessage, reportBusinessErrors = false, domain = 'note', ...options }: NoteEndpointRequest<Call>,
): Promise<BackendAnswer<Call>> {
  const request = {
    ...options,
    domain,
    body: call.body?.parse(body),
    businessErrorOwnership: reportBusinessErrors ? 'transport' : 'domain',
  }
  try {
    // The compiler cannot tell for an arbitrary call that a body is all it takes.
    return await requestBackend(call, request as unknown as BackendRequest<Call>)
  } catch (error) {
    throw normalizeNoteApiError(error, call.path, errorMessage)
  }
}
