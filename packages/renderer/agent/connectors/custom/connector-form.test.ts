import { expect, test } from 'vitest'
import { type ConnectorFormValues, formValuesOf, toConnectorPatch } from './connector-form'

const connector = {
  connectorId: 'c1',
  name: 'Register',
  endpoint: 'https://register.example/mcp',
  enabled: true,
  connected: true,
  hasAccessToken: true,
  iconUrl: '',
  tools: [],
  createTime: '',
  updateTime: '',
}
const typing = (value: string) => ({ kind: 'input', value, previous: 'keep' }) as const

test.each<{ edit: string; values: Partial<ConnectorFormValues>; patch: object }>([
  // The backend drops the token of a connector whose endpoint is sent.
  { edit: 'a name', values: { name: ' Log ' }, patch: { name: 'Log' } },
  { edit: 'an endpoint', values: { endpoint: 'https://b.example/mcp' }, patch: { endpoint: 'https://b.example/mcp' } },
  { edit: 'a new token', values: { token: typing('secret ') }, patch: { accessToken: 'secret' } },
  { edit: 'a token field left empty', values: { token: typing('') }, patch: {} },
  { edit: 'a removed token', values: { token: { kind: 'clear' } }, patch: { accessToken: '' } },
  { edit: 'a removed icon', values: { icon: { fileId: '' } }, patch: { iconFileId: '' } },
])('$edit sends only what changed', ({ values, patch }) => {
  expect(toConnectorPatch(connector, { ...formValuesOf(connector), ...values })).toEqual(patch)
})
