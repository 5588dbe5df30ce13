import type { QueryClient } from '@tanstack/react-query'
import { recordSessionAccount } from '#renderer/foundation/session/session'
import { userProfileRepo } from './user-profile-repo'

/** Loads the token's user. It is not awaited, and screens that show the profile fetch it again if this failed. */
export async function loadAccount(client: QueryClient, token: string): Promise<void> {
  try {
    const { uid } = await client.ensureQueryData(userProfileRepo.userProfileQuery(token))
    recordSessionAccount(token, uid)
  } catch {
    // Reported by the request itself.
  }
}
