import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { useAccessToken } from '#renderer/foundation/session/session'
import { channelNotDisconnected } from '#renderer/messages/channels'
import { toastApi } from '#renderer/ui/toast-api'
import { CHANNELS } from './channel-descriptors'
import { type ChannelBindings, channelBindingsQuery, channelQueryKeys, unbind } from './channel-queries'

/** The channels that the account is offered, in the order of the list. */
export function useChannelBindings() {
  const { data, isLoading, isError, refetch } = useQuery(channelBindingsQuery(useAccessToken()))
  const rows = CHANNELS.flatMap((descriptor) => {
    const binding = data?.[descriptor.id]
    return binding === undefined ? [] : [{ descriptor, binding }]
  })
  return { rows, isLoading, isError: isError && data === undefined, refetch: () => void refetch() }
}

export function useChannelUnbind() {
  const token = useAccessToken()
  const client = useQueryClient()
  const queryKey = channelQueryKeys.bindings(token)

  const { mutate, isPending } = useMutation({
    mutationFn: (channel: string) => unbind(token, channel),
    async onMutate(channel) {
      await client.cancelQueries({ queryKey })
      const before = client.getQueryData<ChannelBindings>(queryKey)
      const binding = before?.[channel]
      if (binding !== undefined) {
        const unbound = { status: 'unbound', iconUrl: binding.iconUrl } as const
        client.setQueryData<ChannelBindings>(queryKey, { ...before, [channel]: unbound })
      }
      return before
    },
    onSuccess(isDisconnected) {
      if (!isDisconnected) toastApi.info(channelNotDisconnected())
    },
    onError(error, _channel, before) {
      client.setQueryData(queryKey, before)
      showApiErrorToast(error, channelNotDisconnected)
    },
    onSettled: () => client.invalidateQueries({ queryKey: channelQueryKeys.bindingsRoot() }),
  })
  return { unbind: (channel: string) => mutate(channel), isPending }
}
