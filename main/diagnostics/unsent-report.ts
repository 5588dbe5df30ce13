import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import type { makeNodeTransport } from '@sentry/node'

type MakeTransport = typeof makeNodeTransport

/**
 * Keeps the report of the fault that ends the process. There is no time left to send it, so it is written to a file,
 * scrubbed like every other, and sent by the next run.
 */
export function createUnsentReport(path: string) {
  let isEnding = false

  function keep(envelope: unknown): void {
    try {
      mkdirSync(dirname(path), { recursive: true })
      writeFileSync(path, JSON.stringify(envelope), { mode: 0o600 })
    } catch {
      // The disk may be full; the process ends anyway.
    }
  }

  return {
    /** Wraps the client's transport: while the process exits, reports go to the file. */
    wrapTransport(makeTransport: MakeTransport): MakeTransport {
      return (options) => {
        const transport = makeTransport(options)
        return {
          ...transport,
          send(envelope) {
            if (!isEnding) return transport.send(envelope)
            keep(envelope)
            return Promise.resolve({})
          },
        }
      }
    },
    /** Runs `report` as the last thing that this process does. */
    whileEnding(report: () => void): void {
      isEnding = true
      try {
        report()
      } finally {
        isEnding = false
      }
    },
    /** Returns and removes the report left by an earlier run. */
    take(): unknown {
      try {
        const envelope: unknown = JSON.parse(readFileSync(path, 'utf8'))
        rmSync(path)
        return envelope
      } catch {
        return null
      }
    },
  }
}
