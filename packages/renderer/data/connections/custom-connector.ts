import { z } from 'zod'
import { createMapper } from '#renderer/foundation/http/create-mapper'
import type { CustomConnectorRecord } from '#shared/backend-api/connectors'

const customConnectorSchema = z.object({
  connectorId: z.string(),
  name: z.string(),
  endpoint: z.string(),
  enabled: z.boolean(),
  connected: z.boolean(),
  /** The token itself never reaches the page. */
  hasAccessToken: z.boolean(),
  /** Empty for a connector without an icon. */
  iconUrl: z.string(),
  tools: z.array(z.object({ name: z.string(), description: z.string() })),
  createTime: z.string(),
  updateTime: z.string(),
})
/** A server that the user has added to the agent's tools. */
export type CustomConnector = z.infer<typeof customConnectorSchema>

export const toCustomConnector = createMapper<CustomConnectorRecord, CustomConnector>({
  name: 'custom-connector',
  target: customConnectorSchema,
  fields: {
    connectorId: (record) => record.connectorId,
    name: (record) => record.name,
    endpoint: (record) => record.endpoint,
    enabled: (record) => record.enabled,
    connected: (record) => record.connectionStatus === 1,
    hasAccessToken: (record) => record.hasAccessToken,
    // A null icon means that there is none, whatever an older field still says.
    iconUrl: (record) => (('icon' in record ? record.icon : record.iconUrl) ?? '').trim(),
    tools: (record) => (record.tools ?? []).map(({ name, description }) => ({ name, description })),
    createTime: (record) => record.createTime,
    updateTime: (record) => record.updateTime,
  },
})
