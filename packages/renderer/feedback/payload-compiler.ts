// Loaded when a report is sent, exported or looked at.
import { zipSync } from 'fflate'
import {
  buildDiagnosticPayload,
  cleanText,
  type DiagnosticPayload,
  type PayloadInput,
  resolveIssueTag,
} from './feedback-payload'

/** Stamped on the files of an archive whose caller gives no time. */
const DEFAULT_DOS_EPOCH_MS = Date.UTC(2026, 0, 1)

const RUNTIME_BUDGETS = { platform: 64, appVersion: 64, channel: 64, backendEnv: 32, environment: 32, os: 64 }

function summarizeRuntime({ runtimeMeta, identityHints }: PayloadInput): Record<string, string> {
  return Object.fromEntries(
    Object.entries(RUNTIME_BUDGETS)
      .map(([name, maxBytes]) => [name, cleanText(runtimeMeta[name] ?? '', maxBytes, identityHints)] as const)
      .filter(([, text]) => text !== ''),
  )
}

export function compileDiagnosticPayload(input: PayloadInput): DiagnosticPayload {
  const runtime = summarizeRuntime(input)
  return buildDiagnosticPayload(input, { runtime, defaultMessage: `[${resolveIssueTag(input)}]`, isFallback: false })
}

/** Archive times have no zone. These are in UTC, like the times in the files. */
function toUtcWallClock(ms: number): Date {
  const date = new Date(ms)
  const [year, month, day] = [date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()]
  return new Date(year, month, day, date.getUTCHours(), date.getUTCMinutes(), date.getUTCSeconds())
}

/** Puts the files into a ZIP archive, uncompressed. */
export function encodeDiagnosticZip(
  files: readonly { readonly filename: string; readonly data: string | Uint8Array }[],
  { modifiedAtMs = DEFAULT_DOS_EPOCH_MS } = {},
): Uint8Array<ArrayBuffer> {
  const encoder = new TextEncoder()
  const entries = files.map(({ filename, data }) => [filename, typeof data === 'string' ? encoder.encode(data) : data])
  return zipSync(Object.fromEntries(entries), { level: 0, mtime: toUtcWallClock(modifiedAtMs) })
}
