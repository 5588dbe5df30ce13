import { expect, test } from 'vitest'
import { scrubDeep } from './scrub-deep'
import { cloneDiagnosticSnapshotTree } from './snapshot-tree'

test('blanks private keys in every spelling and scrubs all texts', () => {
  const value = {
    'X-Access-Token': 'a',
    auth_token: { nested: 'b' },
    notes: [{ 'Api-Key': 'c', path: '/home/bob/a.txt', count: 2, missing: undefined }],
    error: new RangeError('d'),
  }
  expect(scrubDeep(value)).toStrictEqual({
    'X-Access-Token': '[REDACTED]',
    auth_token: '[REDACTED]',
    notes: [{ 'Api-Key': '[REDACTED]', path: '[REDACTED_PATH]', count: 2, missing: undefined }],
    error: '[Unserializable:RangeError]',
  })
})

test('ends at the depth limit', () => {
  expect(scrubDeep({ a: { b: 'text' } }, 2)).toEqual({ a: { b: '[MaxDepth]' } })
})

test('clones into JSON data', () => {
  const record: Record<string, unknown> = { map: new Map(), big: 12n, nan: Number.NaN, call() {}, list: [() => {}] }
  record.self = record
  record.shared = [record.list, record.list]
  expect(cloneDiagnosticSnapshotTree(record)).toStrictEqual({
    map: '[Unserializable:Map]',
    big: '12',
    nan: null,
    list: [null],
    self: '[Circular]',
    shared: [[null], [null]],
  })
  expect(cloneDiagnosticSnapshotTree({ a: { b: 1 } }, 1)).toEqual({ a: { b: '[MaxDepth]' } })
})

test('records that all hold each other do not multiply', () => {
  const records = Array.from({ length: 30 }, (): Record<string, unknown> => ({}))
  for (const record of records)
    records.forEach((other, index) => {
      record[index] = other
    })
  expect(JSON.stringify(scrubDeep(records)).length).toBeLessThan(1_000_000)
  expect(JSON.stringify(cloneDiagnosticSnapshotTree(records)).length).toBeLessThan(1_000_000)
})
