import { useMutation, useQueryClient } from '@tanstack/react-query'
import { userProfileRepo } from '#renderer/data/account/user-profile-repo'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { useAccessToken } from '#renderer/foundation/session/session'
import { settingsNameSaved, settingsPictureSaved, settingsSaveFailed } from '#renderer/messages/settings'
import { toastApi } from '#renderer/ui/toast-api'

export function useProfileMutations() {
  const token = useAccessToken()
  const client = useQueryClient()
  const profileQuery = userProfileRepo.userProfileQuery(token)
  const { queryKey } = profileQuery
  const onError = (error: unknown) => showApiErrorToast(error, settingsSaveFailed)

  const update = useMutation({
    ...userProfileRepo.createUpdateProfileMutation(token),
    async onSuccess(profile) {
      // A read that started before the change would bring the old name back.
      await client.cancelQueries({ queryKey })
      client.setQueryData(queryKey, profile)
      toastApi.success(settingsNameSaved())
    },
    onError,
  })

  const upload = useMutation({
    ...userProfileRepo.createUploadAvatarMutation(token),
    async onSuccess() {
      await client.cancelQueries({ queryKey })
      // The picture is saved either way; after a failed read the next reader fetches its URL.
      await client
        .fetchQuery({ ...profileQuery, staleTime: 0 })
        .catch(() => client.invalidateQueries({ queryKey, refetchType: 'none' }))
      toastApi.success(settingsPictureSaved())
    },
    onError,
  })

  return {
    updateProfile: (name: string) => update.mutateAsync({ name }),
    uploadAvatar: (image: File) => upload.mutate(image),
    isUpdating: update.isPending,
    isUploading: upload.isPending,
  }
}
