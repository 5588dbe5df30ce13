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
  expect(new Set(names).size).toBe(names.length)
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
