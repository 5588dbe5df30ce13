import { useQuery } from '@tanstack/react-query'
import { useAccessToken } from '#renderer/foundation/session/session'
import type { User } from '#shared/backend-api/user'
import { readRememberedAvatar } from './remembered-avatar'
import { userProfileRepo } from './user-profile-repo'

export interface UserProfile {
  readonly profile: User | null
  /** What headers and menus show, from the first frame on. */
  readonly display: {
    readonly name: string
    readonly uid: string
    readonly avatar?: string
    readonly avatarLoading: boolean
  }
}

export function useUserProfile(): UserProfile {
  const token = useAccessToken()
  const { data: profile = null, isPending } = useQuery(userProfileRepo.userProfileQuery(token))
  return {
    profile,
    display: {
      name: profile?.name ?? '',
      uid: profile?.uid ?? '',
      avatar: profile?.avatar ?? readRememberedAvatar(token),
      avatarLoading: isPending,
    },
  }
}
