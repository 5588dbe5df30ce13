import { expect, test } from 'vitest'
import { isRingCommand, toRingCommandFailure } from './ring-command'
import { RingDomainError } from './ring-errors'
import { normalizeRingMacAddress } from './ring-identity'
import { type ScanNameContext, unwrapCoreBluetoothScanName } from './ring-name'
import { hasValidRingSnapshotInvariants } from './ring-snapshot'
import { classifyRingScanFailure } from './scan-failure'

test.each<[string, ScanNameContext, string]>([
  ['  Ring A  ', {}, 'Ring A'],
  ['Old [New]', {}, 'Old [New]'],
  ['Old [New]', { cachedName: 'Old' }, 'New'],
  ['Old [New]', { expectedName: 'New' }, 'New'],
  ['Old [New]', { expectedName: 'Other' }, 'Old [New]'],
  ['A [B] [C]', { cachedName: 'A [B]' }, 'C'],
  ['corvelle [New]', {}, 'New'],
  ['corvelle [B]', { expectedName: 'corvelle [B]' }, 'corvelle [B]'],
  ['A rather long one [New name]', {}, 'New name'],
  ['X [X]', { cachedName: 'X' }, 'X [X]'],
  [' [New]', {}, '[New]'],
])('the scanned name "%s" with %j is "%s"', (scanned, context, name) => {
  expect(unwrapCoreBluetoothScanName(scanned, context)).toBe(name)
})

test.each([
  [new RingDomainError('RING_BLUETOOTH_OFF', { message: 'Permission denied' }), 'powered_off'],
  [new RingDomainError('RING_SCAN_FAILED', { message: 'Permission denied, bluetooth is off' }), 'unauthorized'],
  [new Error('State is poweredOff'), 'powered_off'],
  [new Error('permission denied'), 'scan_failed'],
  [new Error('Unsupported command'), 'scan_failed'],
  [{}, 'scan_failed'],
])('classifies %s as %s', (failure, expected) => {
  expect(classifyRingScanFailure(failure)).toBe(expected)
})

test('a MAC address has one form', () => {
  const forms = [' aa:bb:cc:dd:ee:0f ', 'AA-BB-CC-DD-EE-0F', 'aabbccddee0f']
  expect(new Set(forms.map(normalizeRingMacAddress))).toEqual(new Set(['AA:BB:CC:DD:EE:0F']))
  expect(normalizeRingMacAddress('0f8fad5b-d9cb-469f-a165-70867728950e')).toBeNull()
})

test.each([
  [{ type: 'start_scan' }, true],
  [{ type: 'start_scan', ringId: 'a' }, false],
  [{ type: 'check_firmware_update', ringId: 'a' }, true],
  [{ type: 'confirm_rebind_and_connect', candidateId: 'a', confirmStep: '1' }, false],
  [{ type: 'rename_ring', ringId: 'a', name: 'é'.repeat(10) }, true],
  [{ type: 'rename_ring', ringId: 'a', name: 'é'.repeat(11) }, false],
  [{ type: 'unbind_ring', ringId: ' ' }, false],
  [{ type: 'start_firmware_upgrade', ringId: 'a', source: { kind: 'url' } }, false],
])('%j is a command: %s', (value, isValid) => {
  expect(isRingCommand(value)).toBe(isValid)
})

test("a command that throws answers with the error's code, or else with that of its type", () => {
  expect([
    toRingCommandFailure('rename_ring', new RingDomainError('RING_BUSY')),
    toRingCommandFailure('rename_ring', new Error('RING_BUSY')),
    toRingCommandFailure('select_primary_ring', null),
  ]).toEqual(['RING_BUSY', 'RING_RENAME_FAILED', 'RING_DISCONNECTED'].map((code) => ({ ok: false, code })))
})

test('a snapshot needs distinct rings, an online primary ring, and no online ring without Bluetooth', () => {
  const online = { id: 'a', connectionState: 'online' } as const
  const valid = {
    rings: [online, { id: 'b', connectionState: 'error' }],
    primaryRingId: 'a',
    radioBlocker: null,
  } as const
  const snapshots = [
    valid,
    { ...valid, rings: [online, online] },
    { ...valid, primaryRingId: 'b' },
    { ...valid, primaryRingId: null, radioBlocker: 'powered_off' as const },
  ]
  expect(snapshots.map(hasValidRingSnapshotInvariants)).toEqual([true, false, false, false])
})
