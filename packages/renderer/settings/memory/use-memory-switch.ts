import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { settingsRepo, type UserSetting } from '#renderer/data/account/settings-repo'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { settingsSaveFailed } from '#renderer/messages/settings'
import { MEMORY_SWITCH_KEY as KEY, parseMemorySwitch } from '#shared/account/memory-switch'

function isMemoryOn(settings: readonly UserSetting[] | undefined): boolean {
  return parseMemorySwitch(settings?.find(({ key }) => key === KEY)?.value)
}

export function useMemorySwitch(token: string) {
  const client = useQueryClient()
  const query = settingsRepo.userSettingsQuery(token)
  const { queryKey } = query
  const { data } = useQuery(query)

  const { mutate, isPending } = useMutation({
    mutationFn: (isOn: boolean) => settingsRepo.updateSettings(token, [{ key: KEY, value: isOn ? '1' : '0' }]),
    async onMutate(isOn) {
      await client.cancelQueries({ queryKey })
      const before = client.getQueryData(queryKey)
      const others = (before ?? []).filter(({ key }) => key !== KEY)
      client.setQueryData(queryKey, [...others, { key: KEY, value: isOn ? '1' : '0' }])
      return before
    },
    onError(error, _isOn, before) {
      if (before !== undefined) client.setQueryData(queryKey, before)
      showApiErrorToast(error, settingsSaveFailed)
    },
    onSettled: () => client.invalidateQueries({ queryKey }),
  })
  return { checked: isMemoryOn(data), setChecked: (isOn: boolean) => mutate(isOn), isPending }
}
