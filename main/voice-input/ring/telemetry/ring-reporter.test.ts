/*
 * Checks what the reporter suppresses, how it cleans the keys and facts of a fault, and what a
 * drift attachment reveals. Each call of `report` has a fresh recorder, so the recorded faults
 * belong to that call alone.
 */
import { expect, test } from 'vitest'
import { RingDomainError, RingSdkError } from '#shared/ring-domain/ring-errors'
import { createRecordedReports } from '../recorded-reports.fixture'
import { buildRingDriftPayloadAttachment } from './drift-attachment'
import { hashRingDeviceId } from './ring-id-hash'
import type { RingFaultInput } from './ring-reporter'

const ABORT = { name: 'AbortError' }
/**
 * `nest(ABORT, 2)` gives `{ cause: { cause: ABORT } }`.
 */
const nest = (cause: unknown, depth: number): unknown => (depth === 0 ? cause : nest({ cause }, depth - 1))
const loop: { cause?: unknown } = {}
// A cause that points to itself: the search must end, and find nothing.
loop.cause = loop

function report(fault: Partial<RingFaultInput>) {
  const { reporter, faults } = createRecordedReports()
  return { outcome: reporter.reportFault({ kind: 'dfu_failure', key: 'flash', ...fault }), faults }
}

// The first row has both an error code in its context and an aborted cause, and the code wins. The
// two nested rows mark the limit of the search: a cause six levels down still counts, one seven
// levels down does not.
test.each<[Partial<RingFaultInput>, string | null]>([
  [{ context: { errorCode: 'RING_NOT_FOUND' }, cause: ABORT }, 'scan_empty'],
  [{ cause: new RingDomainError('RING_UNBIND_OWNERSHIP') }, 'bound_to_other_account'],
  [{ cause: new Error('Bluetooth is off.') }, 'powered_off'],
  [{ cause: new Error('Ring BLE utility process terminated (code=0, generation=1).') }, 'cancelled'],
  [{ cause: nest(ABORT, 6) }, 'cancelled'],
  [{ cause: nest(ABORT, 7) }, null],
  [{ cause: loop }, null],
])('suppresses expected conditions only (%#)', (fault, suppressedReason) => {
  const { outcome, faults } = report(fault)
  expect(outcome).toMatchObject(suppressedReason ? { reported: false, suppressedReason } : { reported: true })
  expect(faults).toHaveLength(suppressedReason ? 0 : 1)
})

// A key is kept only as a plain lower-case slug. Text with spaces, and parts that look like an
// address or a hex id, become `unexpected`, because a key could otherwise carry a ring's identity.
test.each([
  ['exit_code_1', 'exit_code_1'],
  ['RING_AUDIO_FAILED', 'ring_audio_failed'],
  ['My ring', 'unexpected'],
  ['ring_aa_bb_cc_dd_ee_ff', 'unexpected'],
  ['aabbccddeeff', 'unexpected'],
  ['id_deadbeef01', 'unexpected'],
])('reports the key %s as %s', (key, slug) => {
  expect(report({ key }).faults[0]?.key).toEqual(['dfu_failure', slug])
})

test('sends the codes of a cause and valid facts, but no text of either', () => {
  // Three nested causes with one code each. The report is expected to collect all three, but to
  // leave out the message with the name and address.
  const cause = new RingDomainError('RING_FIRMWARE_UPDATE_FAILED', {
    message: 'Anna at AA:BB:CC:DD:EE:FF',
    cause: Object.assign(new RingSdkError('ERR_RING_TRANSPORT', 'DFU connection interrupted.'), {
      cause: { code: 'EPIPE' },
    }),
  })
  // Written with dashes and in lower case here, but with colons and capitals in the expectation:
  // both spellings must give the same hash.
  const ringIdHash = hashRingDeviceId('aa-bb-cc-dd-ee-ff')
  // 42.9 is cut to 42 and the phase is normalized, while `source` and `stage` hold values that
  // must not get through.
  const context = { ringIdHash, percent: 42.9, source: 'Anna', stage: 'Anna', dfuPhase: ' Init-Packet ' }
  const { faults } = report({
    cause,
    context,
    level: 'warning',
    dedupKey: 'Anna',
    attachment: { filename: 'Anna.txt', data: '' },
  })
  // `toMatchObject` ignores extra fields, so only this search of the whole text proves that the
  // name is gone.
  expect(JSON.stringify(faults)).not.toMatch(/Anna|AA:BB/)
  expect(faults).toMatchObject([
    {
      level: 'warning',
      message: 'Ring fault [dfu_failure]: flash',
      tags: { ring_fault_kind: 'dfu_failure', ring_id_hash: hashRingDeviceId('AA:BB:CC:DD:EE:FF') },
      extra: {
        errorCode: 'RING_FIRMWARE_UPDATE_FAILED',
        sdkErrorCode: 'ERR_RING_TRANSPORT',
        errnoCode: 'EPIPE',
        percent: 42,
        dfuPhase: 'init-packet',
        dfuFailureReason: 'dfu_connection_interrupted',
      },
    },
  ])
})

test('a drift attachment keeps the shape of a reply, within 20 KiB', () => {
  // The members take different ways through the scrubbing: a sensitive key, a plain token, text
  // with a space, two kinds of identifier and a key that is not a token.
  const data = {
    ring_sn: 'X1',
    version: '1.2-b',
    note: 'two words',
    id: '0f8fad5b-d9cb-469f-a165-70867728950e',
    key: 'aabbccddeeff',
    'a b': 1,
  }
  const attachment = buildRingDriftPayloadAttachment({ desc: 'no', data, list: Array(40).fill(0), deep: [[[[[1]]]]] })
  expect(JSON.parse(attachment?.data ?? '')).toEqual({
    desc: '[REDACTED]',
    data: {
      ring_sn: '[REDACTED]',
      version: '1.2-b',
      note: '[REDACTED_TEXT:len=9]',
      id: '[REDACTED_UUID]',
      key: '[REDACTED_MAC]',
      '[REDACTED_KEY]': 1,
    },
    list: Array(32).fill(0),
    deep: [[[['[MaxDepth]']]]],
  })
  // 32 lists of 32 strings with 60 characters make 61,440 characters. They stay within the member
  // and token limits, so it is the byte limit that cuts them, to exactly 20,480.
  const large = Array.from({ length: 32 }, () => Array(32).fill('x'.repeat(60)))
  expect(Buffer.byteLength(buildRingDriftPayloadAttachment(large)?.data ?? '')).toBe(20 * 1024)
})
