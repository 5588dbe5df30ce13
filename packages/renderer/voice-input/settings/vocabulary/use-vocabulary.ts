import { type QueryClient, useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { settingsRepo, type UserSetting } from '#renderer/data/account/settings-repo'
import { replacing } from '#renderer/data/merge/form-text'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import { useAccessToken } from '#renderer/foundation/session/session'
import { useSystemConfig } from '#renderer/foundation/system-config'
import { settingsSaveFailed } from '#renderer/messages/settings'
import { parseVoiceVocabulary, VOICE_VOCABULARY_KEY } from '#shared/account/voice-vocabulary'
import { API_CODE } from '#shared/backend-api/codes'

const DEFAULT_MAX_WORDS = 500

type ChangeWords = (words: string[]) => string[]

const readWords = (settings: readonly UserSetting[]) =>
  parseVoiceVocabulary(settings.find(({ key }) => key === VOICE_VOCABULARY_KEY)?.value)

/** The list is stored whole, so a change starts from the backend's current one: another device may have added words. */
async function changeWords(client: QueryClient, token: string, change: ChangeWords): Promise<UserSetting[]> {
  const settings = await settingsRepo.fetchUserSettings(token)
  const stored = settings.find(({ key }) => key === VOICE_VOCABULARY_KEY)?.value ?? ''
  const changed = { key: VOICE_VOCABULARY_KEY, value: JSON.stringify(change(readWords(settings))) }
  try {
    await settingsRepo.updateSettings(token, [{ ...changed, ...replacing(client, token, stored) }])
  } catch (error) {
    // Another device was faster.
    if (getBusinessCode(error) === API_CODE.textChanged) return changeWords(client, token, change)
    throw error
  }
  return [...settings.filter(({ key }) => key !== changed.key), changed]
}

export function useVocabulary() {
  const token = useAccessToken()
  const client = useQueryClient()
  const query = settingsRepo.userSettingsQuery(token)
  const { data: words, isPending, refetch } = useQuery({ ...query, select: readWords })
  const configuredMax = Number(useSystemConfig().appConfigs.find(({ name }) => name === 'voice_vocabulary_max')?.value)

  const { mutateAsync } = useMutation({
    // One scope runs changes one after the other.
    scope: { id: VOICE_VOCABULARY_KEY },
    mutationFn: (change: ChangeWords) => changeWords(client, token, change),
    async onSuccess(settings) {
      await client.cancelQueries({ queryKey: query.queryKey })
      client.setQueryData(query.queryKey, settings)
    },
    onError: (error) => showApiErrorToast(error, settingsSaveFailed),
  })

  return {
    /** Absent while loading and after a failed load. */
    words,
    isLoading: isPending,
    maxWords: configuredMax > 0 ? configuredMax : DEFAULT_MAX_WORDS,
    reload: () => void refetch(),
    /** Returns whether the change was saved. */
    change: (change: ChangeWords): Promise<boolean> =>
      mutateAsync(change).then(
        () => true,
        () => false,
      ),
  }
}
