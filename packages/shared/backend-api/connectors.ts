import { z } from 'zod'
import { defineCall, noData } from './call'
import { lenient, lenientList, lenientText } from './lenient'

const provider = z.string()

const toolSchema = z.object({
  code: z.string(),
  name: z.string(),
  description: z.string().catch(''),
  enabled: z.boolean().catch(false),
})
export type McpTool = z.infer<typeof toolSchema>

const appSchema = z.object({
  /** The app's id. */
  provider,
  name: z.string(),
  description: z.string().catch(''),
  summary: lenientText,
  icon: z.string().catch(''),
  tools: lenientList(toolSchema).transform((tools) => tools ?? []),
  /** "connected", "not_connected" or "expired"; clients treat every other kind as not connected. */
  connection: z.object({ kind: z.string() }).catch({ kind: 'not_connected' }),
  /** The outside account that the app is connected as. */
  externalAccount: z.string().nullable().catch(null),
  scope: z.string().nullable().catch(null),
  /** Whether the agent may use the connected app. */
  isOpen: z.boolean().catch(false),
  authType: z.enum(['oauth', 'credentials']).catch('oauth'),
})
/** An outside service that the backend offers to connect. */
export type McpApp = z.infer<typeof appSchema>

const credentialFieldSchema = z.object({ key: z.string(), label: z.string(), secret: z.boolean().catch(true) })
export type CredentialField = z.infer<typeof credentialFieldSchema>

export const listMcpApps = defineCall({
  method: 'GET',
  path: '/mcp/app/list',
  reply: lenientList(appSchema),
})

export const connectMcpApp = defineCall({
  method: 'POST',
  path: '/mcp/app/connect',
  body: z.strictObject({ provider }),
  /** Either the page on which the user authorises, or the fields of `submitMcpCredentials`. */
  reply: z.object({ authUrl: lenient(z.string()), credentialFields: lenientList(credentialFieldSchema) }),
})

export const submitMcpCredentials = defineCall({
  method: 'POST',
  path: '/mcp/app/credentials',
  body: z.strictObject({ provider, credentials: z.record(z.string(), z.string()) }),
  reply: noData,
})

export const openMcpApp = defineCall({
  method: 'POST',
  path: '/mcp/app/open',
  body: z.strictObject({ provider, open: z.boolean() }),
  reply: noData,
})

export const disconnectMcpApp = defineCall({
  method: 'POST',
  path: '/mcp/app/disconnect',
  body: z.strictObject({ provider }),
  reply: noData,
})

export const setMcpTools = defineCall({
  method: 'POST',
  path: '/mcp/app/tools',
  /** Without a `code` the change concerns every tool of the app. */
  body: z.strictObject({ provider, code: z.string().optional(), enabled: z.boolean() }),
  reply: noData,
})

const connectorId = z.string()

const connectorSchema = z.object({
  connectorId,
  name: z.string(),
  endpoint: z.string(),
  enabled: z.boolean(),
  /** 1 = connected. */
  connectionStatus: z.number(),
  hasAccessToken: z.boolean(),
  icon: z.string().nullable().optional(),
  /** Used by records without `icon`. */
  iconUrl: z.string().nullable().optional(),
  tools: lenientList(z.object({ name: z.string(), description: z.string().catch('') })),
  createTime: z.string(),
  updateTime: z.string(),
})
export type CustomConnectorRecord = z.infer<typeof connectorSchema>

const connectorInputSchema = z.strictObject({
  name: z.string(),
  endpoint: z.string(),
  /** An empty text removes the stored token. */
  accessToken: z.string().optional(),
  /** An uploaded image; an empty text removes the icon. */
  iconFileId: z.string().optional(),
})
export type CustomConnectorInput = z.infer<typeof connectorInputSchema>

const connectorPatchSchema = connectorInputSchema.partial().extend({ enabled: z.boolean().optional() })
export type CustomConnectorPatch = z.infer<typeof connectorPatchSchema>

export const listCustomConnectors = defineCall({
  method: 'GET',
  path: '/mcp/connector/list',
  reply: z.array(connectorSchema).nullish(),
})

export const createCustomConnector = defineCall({
  method: 'POST',
  path: '/mcp/connector/create',
  body: connectorInputSchema,
  reply: connectorSchema,
})

/** A new endpoint without an access token drops the stored one, so that no other server receives it. */
export const updateCustomConnector = defineCall({
  method: 'POST',
  path: '/mcp/connector/update',
  body: connectorPatchSchema.extend({ connectorId }),
  reply: connectorSchema,
})

export const connectCustomConnector = defineCall({
  method: 'POST',
  path: '/mcp/connector/connect',
  body: z.strictObject({ connectorId }),
  /** Without an `authUrl` the connector is connected already. */
  reply: z.object({ authUrl: lenient(z.string()) }),
})

export const disconnectCustomConnector = defineCall({
  method: 'POST',
  path: '/mcp/connector/disconnect',
  body: z.strictObject({ connectorId }),
  reply: noData,
})

export const deleteCustomConnector = defineCall({
  method: 'POST',
  path: '/mcp/connector/delete',
  body: z.strictObject({ connectorId }),
  reply: noData,
})
