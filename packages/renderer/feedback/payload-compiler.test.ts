import { expect, test } from 'vitest'
import { MANIFEST_MAX_BYTES, PROBES_MAX_BYTES } from '#shared/diagnostic-feedback/feedback-terms'
import { createRecentFaultRing } from '#shared/diagnostic-feedback/recent-fault-ring'
import type { PayloadInput } from './feedback-payload'
import { compileDiagnosticPayload } from './payload-compiler'

const NOW_MS = Date.UTC(2026, 5, 1, 12)
const MINUTE_MS = 60_000

/** One fault each minute, the newest a minute before the report. */
function recordFaults(count: number) {
  const ring = createRecentFaultRing(count)
  for (let age = count; age > 0; age -= 1) {
    ring.record({ process: 'renderer', atMs: NOW_MS - age * MINUTE_MS, level: age === 1 ? 'warning' : 'error' })
  }
  return ring.getEntries()
}

const compile = (input: Partial<PayloadInput>) =>
  compileDiagnosticPayload({
    frozenAtMs: NOW_MS,
    trigger: { scene: 'recording', entryPoint: 'recording-toolbar', defaultTag: 'no_audio' },
    selectedTag: null,
    note: ' ',
    probes: {},
    rendererFaults: [],
    mainFaults: [],
    desktopMainLog: null,
    runtimeMeta: {},
    ...input,
  })

test('a report is about the last error before it, and leaves out the oldest faults and the largest probe', () => {
  const faults = recordFaults(200)
  const probes = { page: { isOnline: true }, board: 'x'.repeat(PROBES_MAX_BYTES) }
  const { sanitizedMessage, tags, associatedEventId, files } = compile({ rendererFaults: faults, probes })
  const [manifest, collected] = files.map(({ data }) => JSON.parse(data))

  expect([sanitizedMessage, tags.has_associated_error]).toEqual(['[no_audio]', 'true'])
  expect(associatedEventId).toBe(faults.at(-2)?.eventId)
  const kept: number = manifest.recentReportedEvents.length
  expect(files[0]?.byteLength).toBeLessThanOrEqual(MANIFEST_MAX_BYTES)
  expect([kept > 50, kept + manifest.droppedRecentEventsCount]).toEqual([true, 200])
  expect(manifest.recentReportedEvents[0]).toEqual(faults.at(-1))
  expect(collected).toMatchObject({ page: { isOnline: true }, board: { __probeStatus: 'too-large' } })
})
