type PdfReader = typeof import('pdfjs-dist')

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
  const [reader, worker] = await Promise.all([import('pdfjs-dist'), import('pdfjs-dist/build/pdf.worker.min.mjs?url')])
  reader.GlobalWorkerOptions.workerSrc = worker.default
  return reader
}
