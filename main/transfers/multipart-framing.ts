/**
 * Builds the bytes that surround one file in a multipart body, so that a caller can add up the
 * length and stream the file in between. Names, values and the content type must match a pattern
 * first, because a line break or a quote in them could end a header early.
 */
const SAFE_FIELD_NAME = /^[A-Za-z0-9_-]{1,64}$/
const SINGLE_LINE = /^[^\r\n]+$/
const SAFE_FILE_NAME = /^[^\r\n"]+$/

export interface MultipartForm {
  /** Fields with a blank value are left out. */
  readonly fields: readonly { readonly name: string; readonly value: string }[]
  readonly fileFieldName: string
  readonly fileName: string
  readonly fileContentType: string
}

function checked(text: string, pattern: RegExp): string {
  if (!pattern.test(text)) throw new Error('invalid-upload-field')
  return text
}

/** The bytes of a multipart body before and after its one file. */
export function buildMultipartFraming(form: MultipartForm & { readonly boundary: string }) {
  const { boundary, fields, fileFieldName, fileName, fileContentType } = form
  const partStart = (name: string) =>
    `--${boundary}\r\nContent-Disposition: form-data; name="${checked(name, SAFE_FIELD_NAME)}"`
  // Blankness is judged on the trimmed value, but the value is sent as given: ' ' is dropped,
  // while ' a ' keeps its spaces.
  const parts = fields
    .filter(({ value }) => value.trim() !== '')
    .map(({ name, value }) => `${partStart(name)}\r\n\r\n${checked(value, SINGLE_LINE)}\r\n`)
  parts.push(
    `${partStart(fileFieldName)}; filename="${checked(fileName, SAFE_FILE_NAME)}"\r\n`,
    `Content-Type: ${checked(fileContentType, SINGLE_LINE)}\r\n\r\n`,
  )
  // The suffix starts with a line break that belongs to the boundary, not to the file.
  return { prefix: Buffer.from(parts.join('')), suffix: Buffer.from(`\r\n--${boundary}--\r\n`) }
}
