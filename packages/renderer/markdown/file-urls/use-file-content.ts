import { createContext, useContext, useEffect, useState } from 'react'
import { decodeText } from './decode-text'

export type FileUrlRefresher = (signal: AbortSignal, force: boolean) => Promise<string>

/** A file view provides this, so that its content survives an expired URL. */
export const FileUrlRefreshContext = createContext<FileUrlRefresher | null>(null)

export type FileContent<Data> = { status: 'loading' | 'error'; data: null } | { status: 'ready'; data: Data }

/** Retries once with a fresh URL when the storage answers 403. */
export async function fetchWithUrlRefresh(
  url: string,
  signal: AbortSignal,
  refresh?: FileUrlRefresher | null,
): Promise<Response> {
  const response = await fetch(url, { signal })
  if (response.status !== 403 || !refresh) return response
  return fetch(await refresh(signal, true), { signal })
}

const LOADING = { status: 'loading', data: null } as const
const FAILED = { status: 'error', data: null } as const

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

  return result?.url === url ? result.content : LOADING
}

const readBytes = (response: Response) => response.arrayBuffer()
const readText = async (response: Response) => decodeText(new Uint8Array(await response.arrayBuffer()))

export function useFileText(url: string): FileContent<string> {
  return useFileContent(url, readText)
}

export function useFileBytes(url: string): FileContent<ArrayBuffer> {
  return useFileContent(url, readBytes)
}
