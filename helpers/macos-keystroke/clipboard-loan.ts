import type { KeystrokeEvent } from './protocol'
import type { SelectionOwner } from './selection-owner'
import type { SelectionFormat, SelectionReader } from './selection-reader'

/** The application's word on a request whose clipboard has been saved: go on, or call it off. */
export type Decision = Promise<'commit' | 'cancel'>

export interface ClipboardLoan {
  /** Puts our own text there for the program in front to take. */
  write(formats: readonly SelectionFormat[]): void
  /** To be called before the program in front is asked to copy its selection. */
  announceCopy(): void
  /** Replaces what the program in front has copied by what was there before. */
  replaceCopy(): void
}

export interface ClipboardLender {
  /**
   * Lends the clipboard to one request: saves everything on it, waits for the application to agree, and gives it back
   * after the work. Otherwise the work never begins.
   */
  lend(
    request: { readonly id: string; readonly selections: readonly number[]; readonly decision: Decision },
    work: (loan: ClipboardLoan) => Promise<void>,
  ): Promise<'done' | 'cancelled' | 'unavailable'>
}

export function createClipboardLender(
  reader: SelectionReader,
  owner: SelectionOwner,
  send: (event: KeystrokeEvent) => void,
): ClipboardLender {
  async function save(selections: readonly number[]): Promise<Map<number, readonly SelectionFormat[]> | null> {
    const saved = new Map<number, readonly SelectionFormat[]>()
    for (const selection of selections) {
      const formats = (await owner.offered(selection)) ?? (await reader.readAll(selection))
      if (formats === null) return null
      saved.set(selection, formats)
    }
    return saved
  }

  return {
    async lend({ id, selections, decision }, work) {
      send({ type: 'snapshot-started', id })
      const saved = await save(selections)
      if (!saved) return 'unavailable'
      send({ type: 'snapshot-ready', id })
      if ((await decision) === 'cancel') return 'cancelled'

      let isWritten = false
      let owesCleanup = false

      function restore(): void {
        for (const [selection, formats] of saved ?? []) owner.offer(selection, formats)
      }

      async function giveBack(): Promise<'restored' | 'superseded'> {
        if (!isWritten) return 'restored'
        const offered = await Promise.all(selections.map(owner.offered))
        // Whoever copied something in the meantime keeps it.
        if (offered.includes(null)) return 'superseded'
        restore()
        return 'restored'
      }

      try {
        await work({
          write(formats) {
            for (const selection of selections) owner.offer(selection, formats)
            isWritten = true
            owesCleanup = true
            send({ type: 'clipboard-written', id })
          },
          announceCopy() {
            owesCleanup = true
            send({ type: 'copy-dispatched', id })
          },
          replaceCopy: restore,
        })
      } finally {
        if (owesCleanup) send({ type: 'cleanup', id, outcome: await giveBack() })
      }
      return 'done'
    },
  }
}
