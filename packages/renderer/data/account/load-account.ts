import type { QueryClient } from '@tanstack/react-query'
import { bindRecoveryOwnerAfterLogin } from '#renderer/foundation/session/recording-owner'
import { userProfileRepo } from './user-profile-repo'

/** Loads the token's user. It is not awaited, and screens that show the profile fetch it again if this failed. */
export async function loadAccount(client: QueryClient, token: string): Promise<void> {
  const fetchProfile = () => client.ensureQueryData(userProfileRepo.userProfileQuery(token))
  await bindRecoveryOwnerAfterLogin({ token, fetchProfile })
}
