import { useEffect, useState } from 'react'
import { type FileContent, useFileBytes } from '#renderer/markdown/file-urls/use-file-content'
import { type PreviewRefusal, refusalOf } from './preview-refusal'

/** The signal is aborted when the result is no longer shown. */
export type FileParser<Parsed> = (bytes: ArrayBuffer, signal: AbortSignal, url: string) => Promise<Parsed>

/** `refusal` says why a file that was fetched is not shown, where the reader knows. */
export type ParsedFile<Parsed> = FileContent<Parsed> & { readonly refusal?: PreviewRefusal | null }

/** Fetches a file and parses it. A failure of either is the error state; a result for older bytes is ignored. */
export function useParsedFile<Parsed>(url: string, parse: FileParser<Parsed>): ParsedFile<Parsed> {
  const { status, data: bytes } = useFileBytes(url)
  const [result, setResult] = useState<{ bytes: ArrayBuffer; content: ParsedFile<Parsed> } | null>(null)

  useEffect(() => {
    if (bytes === null) return
    const controller = new AbortController()
    const finish = (content: ParsedFile<Parsed>) => controller.signal.aborted || setResult({ bytes, content })
    parse(bytes, controller.signal, url).then(
      (data) => finish({ status: 'ready', data }),
      (error: unknown) => finish({ status: 'error', data: null, refusal: refusalOf(error) }),
    )
    return () => controller.abort()
  }, [bytes, parse, url])

  if (status === 'error') return { status, data: null }
  return result?.bytes === bytes ? result.content : { status: 'loading', data: null }
}
