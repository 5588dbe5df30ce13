import type { PDFDocumentLoadingTask } from 'pdfjs-dist'

type PdfLibrary = typeof import('pdfjs-dist')

export interface PdfReader {
  /** Only the task's `destroy` frees the document and its worker. */
  open(source: NonNullable<Parameters<PdfLibrary['getDocument']>[0]>): PDFDocumentLoadingTask
  readonly TextLayer: PdfLibrary['TextLayer']
}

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
  const [library, worker] = await Promise.all([import('pdfjs-dist'), import('pdfjs-dist/build/pdf.worker.min.mjs?url')])
  library.GlobalWorkerOptions.workerSrc = worker.default
  // The build copies these folders. Without them Chinese and Japanese text and JPEG 2000 pictures come out blank.
  const folder = (name: string) => new URL(`/assets/pdf/${name}/`, location.href).href
  const resources = {
    cMapUrl: folder('cmaps'),
    standardFontDataUrl: folder('standard_fonts'),
    wasmUrl: folder('wasm'),
    iccUrl: folder('iccs'),
  }
  return {
    open: (source) => library.getDocument({ ...resources, verbosity: library.VerbosityLevel.ERRORS, ...source }),
    TextLayer: library.TextLayer,
  }
}
