import { CUSTOM_CONNECTORS_KEY, customConnectorRepo } from '#renderer/data/connections/connector-queries'
import type { CustomConnector } from '#renderer/data/connections/custom-connector'
import type { SentSlot } from '#renderer/foundation/changes/send-once'
import type { CustomConnectorInput, CustomConnectorPatch } from '#shared/backend-api/connectors'
import { useListMutation } from '../list-mutation'

const LIST = { rootKey: CUSTOM_CONNECTORS_KEY }

interface CreationInput {
  readonly input: CustomConnectorInput
  readonly sent: SentSlot<CustomConnectorInput>
}

interface PatchInput {
  readonly connectorId: string
  readonly patch: CustomConnectorPatch
}

/** Limits a change to the connector that it concerns. */
function toConnector<Input extends { readonly connectorId: string }>(
  change: (input: Input) => Partial<CustomConnector>,
) {
  return (connector: CustomConnector, input: Input): CustomConnector =>
    connector.connectorId === input.connectorId ? { ...connector, ...change(input) } : connector
}

/** The backend keeps no token for a new address unless it comes with one. */
const withStoredToken = toConnector(({ patch }: PatchInput) => ({ hasAccessToken: Boolean(patch.accessToken) }))

export function useCustomConnectorMutations() {
  const create = useListMutation({
    ...LIST,
    send: (token, { input, sent }: CreationInput) => customConnectorRepo.create(token, input, sent),
    isFailureShownByCaller: true,
  })
  const update = useListMutation({
    ...LIST,
    send: (token, { connectorId, patch }: PatchInput) => customConnectorRepo.update(token, connectorId, patch),
    editWhenSaved: (connector: CustomConnector, input) =>
      input.patch.accessToken === undefined && input.patch.endpoint === undefined
        ? connector
        : withStoredToken(connector, input),
    isFailureShownByCaller: true,
  })
  const setEnabled = useListMutation({
    ...LIST,
    send: (token, { connectorId, enabled }: { connectorId: string; enabled: boolean }) =>
      customConnectorRepo.update(token, connectorId, { enabled }),
    edit: toConnector(({ enabled }: { connectorId: string; enabled: boolean }) => ({ enabled })),
  })
  const connect = useListMutation({
    ...LIST,
    send: (token, connectorId: string) => customConnectorRepo.connect(token, connectorId),
    isSlow: true,
    isFailureShownByCaller: true,
  })
  const disconnect = useListMutation({
    ...LIST,
    send: (token, { connectorId }: { connectorId: string }) => customConnectorRepo.disconnect(token, connectorId),
    edit: toConnector(() => ({ connected: false, hasAccessToken: false, tools: [] })),
  })
  const remove = useListMutation({
    ...LIST,
    send: (token, connectorId: string) => customConnectorRepo.remove(token, connectorId),
  })

  return {
    /** These three reject when the backend refuses. The other changes show their failure themselves. */
    create: create.mutateAsync,
    update: update.mutateAsync,
    connect: connect.mutateAsync,
    setEnabled: setEnabled.mutate,
    disconnect: disconnect.mutate,
    remove: remove.mutate,
  }
}
