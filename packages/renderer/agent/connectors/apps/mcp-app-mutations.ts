import { MCP_APPS_KEY, mcpRepo } from '#renderer/data/connections/connector-queries'
import type { McpApp } from '#shared/backend-api/connectors'
import { useListMutation } from '../list-mutation'
import type { ToolAccess } from './tool-access'

const LIST = { rootKey: MCP_APPS_KEY }

interface AppInput {
  readonly provider: string
}

/** Limits a change to the app that it concerns. */
function toApp<Input extends AppInput>(change: (app: McpApp, input: Input) => Partial<McpApp>) {
  return (app: McpApp, input: Input): McpApp =>
    app.provider === input.provider ? { ...app, ...change(app, input) } : app
}

const withTools = (app: McpApp, enabled: boolean, isChanged: (code: string) => boolean = () => true) => ({
  tools: app.tools.map((tool) => (isChanged(tool.code) ? { ...tool, enabled } : tool)),
})

export function useMcpAppMutations() {
  const connect = useListMutation({
    ...LIST,
    send: (token, provider: string) => mcpRepo.connect(token, provider),
    isSlow: true,
    isFailureShownByCaller: true,
  })
  const submitCredentials = useListMutation({
    ...LIST,
    send: (token, { provider, credentials }: AppInput & { credentials: Record<string, string> }) =>
      mcpRepo.submitCredentials(token, provider, credentials),
    isSlow: true,
    isFailureShownByCaller: true,
  })
  const setOpen = useListMutation({
    ...LIST,
    send: (token, { provider, open }: AppInput & { open: boolean }) =>
      open ? mcpRepo.openApp(token, provider) : mcpRepo.closeApp(token, provider),
    edit: toApp((_, { open }: AppInput & { open: boolean }) => ({ isOpen: open })),
  })
  const disconnect = useListMutation({
    ...LIST,
    send: (token, { provider }: AppInput) => mcpRepo.disconnect(token, provider),
    edit: toApp((app) => ({
      ...withTools(app, false),
      externalAccount: null,
      scope: null,
      isOpen: false,
      connection: { kind: 'not_connected' },
    })),
  })
  const setToolEnabled = useListMutation({
    ...LIST,
    send: (token, { provider, code, enabled }: AppInput & { code: string; enabled: boolean }) =>
      mcpRepo.setToolPermission(token, provider, code, enabled),
    edit: toApp((app, { code, enabled }: AppInput & { code: string; enabled: boolean }) =>
      withTools(app, enabled, (candidate) => candidate === code),
    ),
  })
  const setAllTools = useListMutation({
    ...LIST,
    send: (token, { provider, enabled }: AppInput & { enabled: boolean }) =>
      mcpRepo.setAllToolsPermission(token, provider, enabled),
    edit: toApp((app, { enabled }: AppInput & { enabled: boolean }) => withTools(app, enabled)),
  })

  return {
    /** Rejects when the backend refuses, like `submitCredentials`. The other changes show their failure themselves. */
    connect: connect.mutateAsync,
    submitCredentials: submitCredentials.mutateAsync,
    setOpen: setOpen.mutate,
    disconnect: disconnect.mutate,
    setToolEnabled: setToolEnabled.mutate,
    setGroupAccess({ provider, access }: AppInput & { access: ToolAccess }): void {
      if (access !== 'custom') setAllTools.mutate({ provider, enabled: access === 'all' })
    },
  }
}
