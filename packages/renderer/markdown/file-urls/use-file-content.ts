/*
 * Fetches a file by its URL and gives its text or bytes to a component as a loading, ready or
 * error state. The shared hook starts `fetchWithUrlRefresh` in an effect, and the reader then
 * pulls the body through `contentOf`. The wait for the headers and the silence between two chunks
 * are thus limited separately. A result is stored together with its URL, so that a render can tell
 * whether it still fits.
 */
import { createContext, useContext, useEffect, useState } from 'react'
import { createTimeoutSignal } from '#shared/async/timeout-signal'
import { decodeText } from '#shared/text/decode-text'

export type FileUrlRefresher = (signal: AbortSignal, force: boolean) => Promise<string>

/** A file view provides this, so that its content survives an expired URL. */
export const FileUrlRefreshContext = createContext<FileUrlRefresher | null>(null)

export type FileContent<Data> = { status: 'loading' | 'error'; data: null } | { status: 'ready'; data: Data }

/** A slow transfer goes on. One that has been silent for so long has broken off. */
const MAX_SILENCE_MS = 30_000

/**
 * `fetch` settles when the headers are in, and the limit is disposed of then. The body needs its
 * own watch, which `contentOf` adds.
 */
function fetchInTime(url: string, signal: AbortSignal): Promise<Response> {
  const limit = createTimeoutSignal(signal, MAX_SILENCE_MS, 'The storage does not answer')
  return fetch(url, { signal: limit.signal }).finally(limit.dispose)
}

/** The content of a response. Reading it fails when the transfer stops, also where no error says so. */
export function contentOf({ body }: Response): ReadableStream<Uint8Array> {
  const silence = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  function listen(): void {
    clearTimeout(timer)
    timer = setTimeout(() => silence.abort(new Error('The transfer has broken off')), MAX_SILENCE_MS)
  }
  // The timer runs from the start and begins anew with each chunk. Chunks after 20 s and 45 s keep
  // a transfer alive beyond 30 s, as no gap is that long.
  const listener = new TransformStream<Uint8Array, Uint8Array>({
    start: listen,
    transform(chunk, controller) {
      listen()
      controller.enqueue(chunk)
    },
    flush: () => clearTimeout(timer),
  })
  // A response without a body is read as an empty stream. An abort of `silence` breaks the pipe,
  // so the reader gets an error instead of waiting on.
  return (body ?? new Blob().stream()).pipeThrough(listener, { signal: silence.signal })
}

/** Retries once with a fresh URL when the storage answers 403. */
export async function fetchWithUrlRefresh(
  url: string,
  signal: AbortSignal,
  refresh?: FileUrlRefresher | null,
): Promise<Response> {
  const response = await fetchInTime(url, signal)
  if (response.status !== 403 || !refresh) return response
  return fetchInTime(await refresh(signal, true), signal)
}

const LOADING = { status: 'loading', data: null } as const
const FAILED = { status: 'error', data: null } as const

/**
 * `read` is a dependency of the effect, so it must keep its identity between renders. A function
 * made inline would abort and restart the fetch on every render.
 */
function useFileContent<Data>(url: string, read: (response: Response) => Promise<Data>): FileContent<Data> {
  const refresh = useContext(FileUrlRefreshContext)
  const [result, setResult] = useState<{ url: string; content: FileContent<Data> } | null>(null)

  useEffect(() => {
    if (url === '') return
    const controller = new AbortController()
    const finish = (content: FileContent<Data>) => {
      if (!controller.signal.aborted) setResult({ url, content })
    }
    fetchWithUrlRefresh(url, controller.signal, refresh)
      .then(async (response) => finish(response.ok ? { status: 'ready', data: await read(response) } : FAILED))
      .catch(() => finish(FAILED))
    return () => {
      controller.abort()
      setResult(null)
    }
  }, [url, refresh, read])

  // After a change of URL the state still holds the old file for one render, and the comparison
  // hides it. An empty URL fetches nothing and stays at 'loading'.
  return result?.url === url ? result.content : LOADING
}

const readBytes = (response: Response) => new Response(contentOf(response)).arrayBuffer()
export const readText = async (response: Response) => decodeText(new Uint8Array(await readBytes(response)))

export function useFileText(url: string): FileContent<string> {
  return useFileContent(url, readText)
}

export function useFileBytes(url: string): FileContent<ArrayBuffer> {
  return useFileContent(url, readBytes)
}
