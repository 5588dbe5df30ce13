/*
 * Times how fast log records are formatted and redacted, and reports it as one benchmark row. Each
 * run formats 10,000 records by cycling through a fixed set, and the fastest of several runs is
 * turned into lines per second.
 */
import type { BenchRow } from '#shared/bench/bench-row'
import { formatLogRecord } from './format-log-record'

const LINES = 10_000

/** Typical log lines of the core: short, some with data, none private. */
const ORDINARY_RECORDS: readonly (readonly unknown[])[] = [
  ['[voice-input] Session state changed', { from: 'recording_hold', to: 'transcribing', sessionId: 42 }],
  ['[ipc] Request answered', { channel: 'platform:updater:getState', durationMs: 3 }],
  ['[recording-vault] Frame written', { recordingId: 'c1a7e3', startSample: 480_000, byteLength: 19_200 }],
  ['[updater] Checking for updates'],
  ['[window] Main window shown', { width: 1280, height: 800, focused: true }],
  ['[lifecycle] Deferred startup task finished', { task: 'voice-input', durationMs: 184 }],
  ['[voice-input] Transcript received', { characters: 212, durationMs: 640, level: 'basic', retried: false }],
]

/**
 * None of these values occurs in the records, so no time goes into replacing them.
 */
const HINTS = { homedir: '/home/ada.lovelace', hostname: 'analytical-engine', username: 'ada.lovelace' }

function redactLines(): number {
  const startedAtMs = performance.now()
  for (let line = 0; line < LINES; line += 1) {
    formatLogRecord(ORDINARY_RECORDS[line % ORDINARY_RECORDS.length] ?? [], HINTS)
  }
  return performance.now() - startedAtMs
}

/** Measures how many log lines the core's only thread redacts in a second. */
function benchLogRedaction(): { linesPerSecond: number } {
  // The time of this run is thrown away, so that compiling the code on first use does not count.
  redactLines()
  // Other work on the machine can only lengthen a run, so the shortest one says most about the
  // code.
  const fastestMs = Math.min(...Array.from({ length: 5 }, redactLines))
  // A run of 200 ms gives 10,000 / 200 * 1000 = 50,000 lines per second, the edge of the aim.
  return { linesPerSecond: Math.round((LINES / fastestMs) * 1000) }
}

export function measure(): BenchRow[] {
  const result = benchLogRedaction()
  return [{ what: 'log lines redacted', value: `${Math.round(result.linesPerSecond)}/s`, aim: 'over 50,000/s' }]
}
