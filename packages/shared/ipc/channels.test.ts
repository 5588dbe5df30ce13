import { expect, test } from 'vitest'
import { channelKinds, platformChannels } from './channels'
import { bareRequestContracts, requestContracts } from './contracts'
import { recordingVaultChannels, recordingVaultMediaChannels } from './recording-vault-channels'

test('the catalogue holds every channel once, under its own name', () => {
  const names = Object.entries(platformChannels).flatMap(([group, table]) =>
    Object.entries(table).map(([operation, name]) => {
      expect(name).toBe(`platform:${group}:${operation}`)
      return name
    }),
  )
  const kinds = Object.values(channelKinds).flatMap((table) => Object.values(table))
  const count = (kind: string) => kinds.filter((each) => each === kind).length

  expect(new Set(names).size).toBe(163)
  expect(Object.keys(platformChannels)).toHaveLength(26)
  expect(['request', 'sync', 'message', 'push', 'port'].map(count)).toEqual([119, 6, 4, 33, 1])
  expect(Object.values(platformChannels.recordingVault)).toEqual([
    ...Object.values(recordingVaultChannels),
    ...Object.values(recordingVaultMediaChannels),
  ])
})

test('every request has a contract', () => {
  const requests = Object.entries(channelKinds).flatMap(([group, kinds]) =>
    Object.entries(kinds).flatMap(([operation, kind]) => (kind === 'request' ? `platform:${group}:${operation}` : [])),
  )
  const declared = new Set(Object.keys({ ...requestContracts, ...bareRequestContracts }))
  expect(requests.filter((channel) => !declared.has(channel))).toEqual([])
})
