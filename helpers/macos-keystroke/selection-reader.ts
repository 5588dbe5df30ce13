import { type Display, readAtoms } from '../lib/x11/display'
import { collectEvents } from '../lib/x11/event-queue'

/** One format of the copied content, such as plain text or PNG. */
export interface SelectionFormat {
  readonly target: number
  readonly type: number
  readonly unit: number
  readonly data: Buffer
}

export interface SelectionReader {
  /** All formats of the selection: an empty list when it has no owner, null when the owner does not reply. */
  readAll(selection: number): Promise<readonly SelectionFormat[] | null>
  /** The selection's text; empty when it offers none. */
  readText(selection: number): Promise<string>
}

/** The application waits for 750 ms at most while the clipboard is being saved. */
const READ_LIMIT_MS = 600
const NONE = 0
const NEW_VALUE = 0
const CURRENT_TIME = 0
/** Targets that describe the selection itself and are not content formats. */
const SERVICE_TARGETS = [
  ...['TARGETS', 'MULTIPLE', 'TIMESTAMP', 'SAVE_TARGETS'],
  ...['DELETE', 'INSERT_SELECTION', 'INSERT_PROPERTY'],
]

export async function createSelectionReader(display: Display): Promise<SelectionReader> {
  const { client, window } = display
  const atoms = await readAtoms(display, ['_TESSALOOM_TRANSFER', 'INCR', 'TARGETS', 'UTF8_STRING'])
  const property = atoms._TESSALOOM_TRANSFER
  const serviceTargets = Object.values(await readAtoms(display, SERVICE_TARGETS))

  async function read(selection: number, target: number, timeoutMs: number): Promise<SelectionFormat | null> {
    const answers = collectEvents(
      display,
      (event) => event.name === 'SelectionNotify' && event.requestor === window && event.target === target,
      timeoutMs,
    )
    const pieces = collectEvents(
      display,
      (event) => event.name === 'PropertyNotify' && event.atom === property && event.state === NEW_VALUE,
      timeoutMs,
    )
    try {
      client.ConvertSelection(window, selection, target, property, CURRENT_TIME)
      const answer = await answers.next()
      if (!answer) throw new Error('The owner of the selection does not answer')
      if (answer.property === NONE) return null

      await pieces.next()
      const whole = await display.takeProperty(property)
      if (whole.type !== atoms.INCR) return { target, type: whole.type, unit: whole.format, data: whole.data }

      // Large content arrives in chunks: each is written after the previous one was read, and an empty one ends it.
      const chunks: Buffer[] = []
      for (;;) {
        if (!(await pieces.next())) throw new Error('The owner of the selection stopped answering')
        const { type, format, data } = await display.takeProperty(property)
        if (data.length === 0) return { target, type, unit: format, data: Buffer.concat(chunks) }
        chunks.push(data)
      }
    } finally {
      answers.close()
      pieces.close()
    }
  }

  return {
    async readAll(selection) {
      const deadline = performance.now() + READ_LIMIT_MS
      const remaining = () => Math.max(0, deadline - performance.now())
      try {
        const list = await read(selection, atoms.TARGETS, remaining())
        const offered = list
          ? Array.from({ length: list.data.length / 4 }, (_, at) => list.data.readUInt32LE(at * 4))
          : []
        const formats: SelectionFormat[] = []
        for (const target of new Set(offered)) {
          if (serviceTargets.includes(target)) continue
          const format = await read(selection, target, remaining())
          if (format) formats.push(format)
        }
        return formats
      } catch {
        // An incompletely saved clipboard could not be restored.
        return null
      }
    },
    async readText(selection) {
      const format = await read(selection, atoms.UTF8_STRING, READ_LIMIT_MS)
      return format?.data.toString('utf8') ?? ''
    },
  }
}
