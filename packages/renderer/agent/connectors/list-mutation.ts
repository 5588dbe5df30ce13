import { type QueryKey, useMutation, useQueryClient } from '@tanstack/react-query'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { currentAccessToken } from '#renderer/foundation/session/session'
import { connectorChangeFailed } from '#renderer/messages/connectors'

interface ListMutationOptions<Item, Input, Reply> {
  /** The key that the lists of all accounts begin with. */
  readonly rootKey: QueryKey
  readonly listKey: (token: string) => QueryKey
  readonly send: (token: string, input: Input) => Promise<Reply>
  /** Shown at once, and taken back when the backend refuses. */
  readonly edit?: (item: Item, input: Input) => Item
  /** For calls whose failure the caller shows itself. */
  readonly isFailureShownByCaller?: true
}

/** A change of the apps or of the user's own connectors. The list is read again after each one. */
export function useListMutation<Item, Input, Reply>(options: ListMutationOptions<Item, Input, Reply>) {
  const client = useQueryClient()
  const { rootKey, listKey, send, edit, isFailureShownByCaller } = options

  return useMutation({
    mutationKey: rootKey,
    // The input can hold a secret.
    gcTime: 0,
    mutationFn: (input: Input) => send(currentAccessToken(), input),
    async onMutate(input) {
      if (edit === undefined) return undefined
      const queryKey = listKey(currentAccessToken())
      await client.cancelQueries({ queryKey })
      const snapshot = client.getQueryData<Item[]>(queryKey)
      client.setQueryData<Item[]>(queryKey, (items) => items?.map((item) => edit(item, input)))
      return { queryKey, snapshot }
    },
    onError(error, _input, change) {
      if (change?.snapshot !== undefined) client.setQueryData(change.queryKey, change.snapshot)
      if (!isFailureShownByCaller) showApiErrorToast(error, connectorChangeFailed)
    },
    onSettled() {
      // While another change is on its way, the backend would still answer with the state before it.
      if (client.isMutating({ mutationKey: rootKey }) === 1) void client.invalidateQueries({ queryKey: rootKey })
    },
  })
}
