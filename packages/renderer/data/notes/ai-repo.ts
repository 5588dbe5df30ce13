import type { BackendAnswer } from '#renderer/foundation/http/call-backend'
import { addRendererBreadcrumb } from '#renderer/foundation/telemetry/renderer-reporter'
import { type AudioTask, completeText, getAudioProcessStatus, processAudio } from '#shared/backend-api/ai'
import type { CallBody } from '#shared/backend-api/call'
import { API_CODE } from '#shared/backend-api/codes'
import { type NoteRequestOptions, postNoteEndpoint } from './note-endpoint'
import { NoteApiError } from './note-errors'

const domain = 'ai'

/** The backend is already working on this audio: follow its task instead of starting one. */
export class AudioProcessInProgressError extends Error {
  override readonly name = 'AudioProcessInProgressError'
  readonly code = API_CODE.audioProcessing
  readonly desc: string | undefined

  constructor(desc: string | undefined) {
    super('Audio processing is already in progress.')
    this.desc = desc
  }
}

/** Returns a title, a summary, tags and the tidied text. Nothing is saved. */
export async function completeNoteWithAi(token: string, content: string, language?: string) {
  const errorMessage = 'AI completion failed'
  const body = { action: 'createNote', content, ...(language && { language }) } as const
  const answer = await postNoteEndpoint(completeText, { token, domain, body, errorMessage })
  if (!answer.data) throw emptyCompletionError(answer, errorMessage)
  return answer.data
}

export async function rewriteVoiceText(
  token: string,
  content: string,
  language?: string,
  signal?: AbortSignal,
): Promise<string> {
  const errorMessage = 'AI voice polish failed'
  const body = { action: 'ime_rewrite_chat', content, ...(language && { language }) } as const
  const request = { token, domain, body, errorMessage, signal, reportBusinessErrors: true }
  const answer = await postNoteEndpoint(completeText, request)
  const rewritten = answer.data?.context?.trim()
  if (!rewritten) throw emptyCompletionError(answer, errorMessage)
  return rewritten
}

export async function startAudioProcess(
  token: string,
  body: CallBody<typeof processAudio>,
): Promise<AudioTask | undefined> {
  try {
    const answer = await postNoteEndpoint(processAudio, {
      token,
      domain,
      body,
      errorMessage: 'AI audio process failed',
    })
    return answer.data ?? undefined
  } catch (error) {
    if (!(error instanceof NoteApiError) || error.code !== API_CODE.audioProcessing) throw error
    const { noteId, sourceId, sourceType } = body
    const source = { noteId, sourceId, sourceType }
    addRendererBreadcrumb('note', 'audio process already in progress; adopting server task', source)
    throw new AudioProcessInProgressError(error.desc)
  }
}

export async function fetchAudioProcessStatus(
  token: string,
  body: CallBody<typeof getAudioProcessStatus>,
  options: AbortSignal | NoteRequestOptions = {},
): Promise<AudioTask | undefined> {
  const answer = await postNoteEndpoint(getAudioProcessStatus, {
    ...(options instanceof AbortSignal ? { signal: options } : options),
    token,
    domain,
    body,
    errorMessage: 'AI audio process status failed',
    reportBusinessErrors: true,
  })
  return answer.data ?? undefined
}

function emptyCompletionError({ envelope, requestId }: BackendAnswer<typeof completeText>, userMessage: string) {
  return new NoteApiError({ path: completeText.path, requestId, userMessage, responseBody: envelope })
}
