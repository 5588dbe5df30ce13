import type { PDFDocumentProxy } from 'pdfjs-dist'
import { abortable } from '#shared/async/abortable'

type PdfLibrary = typeof import('pdfjs-dist')

export interface PdfReader {
  /** The document and its worker live until the signal is aborted. */
  open(source: NonNullable<Parameters<PdfLibrary['getDocument']>[0]>, signal: AbortSignal): Promise<PDFDocumentProxy>
  readonly TextLayer: PdfLibrary['TextLayer']
}

const DESTROY_GRACE_MS = 1000

let loading: Promise<PdfReader> | undefined

/** The PDF reader, ready to use. It is large, so it is loaded once, when the first document asks for it. */
export function loadPdfReader(): Promise<PdfReader> {
  loading ??= load().catch((error: unknown) => {
    // The next document tries again.
    loading = undefined
    throw error
  })
  return loading
}

async function load(): Promise<PdfReader> {
  const [library, workerFile] = await Promise.all([
    import('pdfjs-dist'),
    import('pdfjs-dist/build/pdf.worker.min.mjs?url'),
  ])
  // The build copies these folders. Without them Chinese and Japanese text and JPEG 2000 pictures come out blank.
  const folder = (name: string) => new URL(`/assets/pdf/${name}/`, location.href).href
  const resources = {
    cMapUrl: folder('cmaps'),
    standardFontDataUrl: folder('standard_fonts'),
    wasmUrl: folder('wasm'),
    iccUrl: folder('iccs'),
  }
  return {
    async open(source, signal) {
      signal.throwIfAborted()
      const verbosity = library.VerbosityLevel.ERRORS
      // The library ends its own worker only when that agrees, and one that is stuck in a file never does.
      const port = new Worker(workerFile.default, { type: 'module' })
      const worker = library.PDFWorker.create({ port, verbosity })
      const task = library.getDocument({ ...resources, verbosity, worker, ...source })
      signal.addEventListener('abort', () => {
        // This frees the fonts and requests on the page's side. Its failure changes nothing.
        const destroyed = task.destroy().catch(() => {})
        void Promise.race([destroyed, new Promise((resolve) => setTimeout(resolve, DESTROY_GRACE_MS))]).then(() => {
          worker.destroy()
          port.terminate()
        })
      })
      return abortable(task.promise, signal)
    },
    TextLayer: library.TextLayer,
  }
}
