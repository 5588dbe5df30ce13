/*
 * Checks that a present `icon` decides, trimmed and even when null, and that `iconUrl` counts only
 * without it.
 */
import { expect, test } from 'vitest'
import { toCustomConnector } from './custom-connector'

/**
 * Has neither icon field, so each row controls which are present.
 */
const record = {
  connectorId: 'c1',
  name: 'Register',
  endpoint: 'https://register.example/mcp',
  enabled: true,
  connectionStatus: 1,
  hasAccessToken: true,
  tools: undefined,
  createTime: '',
  updateTime: '',
}

test.each([
  { fields: { icon: ' /new.png ', iconUrl: '/old.png' }, iconUrl: '/new.png' },
  { fields: { icon: null, iconUrl: '/old.png' }, iconUrl: '' },
  { fields: { iconUrl: '/old.png' }, iconUrl: '/old.png' },
  { fields: {}, iconUrl: '' },
])('the icon of $fields is "$iconUrl"', ({ fields, iconUrl }) => {
  expect(toCustomConnector({ ...record, ...fields })).toMatchObject({ iconUrl, connected: true, tools: [] })
})
