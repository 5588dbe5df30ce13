import { mutationOptions, queryOptions } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import type { HttpRequestOptions } from '#renderer/foundation/http/create-http-request'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import { uploadFile } from '#shared/backend-api/files'
import { getUserProfile, saveUserAvatar, type User, updateUserProfile } from '#shared/backend-api/user'
import { mapUserProfileDto } from './map-user-profile'
import { rememberAccountAvatar } from './remembered-avatar'

const DOMAIN = 'user'
const STALE_MS = 5 * 60_000

type FetchOptions = Pick<HttpRequestOptions, 'signal' | 'fetchErrorReporting'>

/** The signed-in user's own record. */
export const userProfileRepo = {
  fetchUserProfile: (token: string, options?: FetchOptions): Promise<User> =>
    callBackend(getUserProfile, { token, domain: DOMAIN, ...options }).then(mapUserProfileDto),

  userProfileQuery: (token: string) =>
    queryOptions({
      queryKey: ['user', 'profile', accessTokenDigest(token)],
      async queryFn(context) {
        const profile = await userProfileRepo.fetchUserProfile(token, withQueryFetchReporting(context))
        void rememberAccountAvatar(token, profile.avatar)
        return profile
      },
      enabled: token !== '',
      staleTime: STALE_MS,
      // The picture's signed URL gives access to anyone who has it.
      meta: { persist: ({ avatar, ...profile }: User) => profile },
    }),

  createUpdateProfileMutation: (token: string) =>
    mutationOptions({
      mutationFn: ({ name }: { name: string }): Promise<User> =>
        callBackend(updateUserProfile, { token, body: { name }, domain: DOMAIN }).then(mapUserProfileDto),
    }),

  createUploadAvatarMutation: (token: string) =>
    mutationOptions({ mutationFn: (image: File) => uploadUserAvatar(token, image) }),
}

/** Resolves once the picture is the account's avatar. */
export async function uploadUserAvatar(token: string, image: File): Promise<true> {
  const { fileKey } = await callBackend(uploadFile, { token, form: { file: image, type: 'avatar' }, domain: 'file' })
  if (!fileKey) throw new Error('File upload succeeded but no fileKey returned')
  await callBackend(saveUserAvatar, { token, body: { fileKeys: [fileKey] }, domain: DOMAIN })
  return true
}
