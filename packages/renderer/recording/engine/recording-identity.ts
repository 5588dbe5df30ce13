import {
  getCurrentCredentialHash,
  getCurrentOwnerEnvironment,
  getCurrentRecoveryOwner,
  ownerKeyOf,
  resolveCurrentRecoveryOwner,
  subscribeRecoveryOwner,
} from '#renderer/foundation/session/recording-owner'
import { subscribeAccount } from '#renderer/foundation/session/session'
import { createDisposables, type Off } from '#shared/state/disposables'

/** Who is signed in. The account is empty until it is known. */
export interface RecordingIdentity {
  readonly environment: string
  readonly account: string
  /** The hash of the token, never the token. */
  readonly credential: string
}

const isComplete = ({ environment, account }: RecordingIdentity) => environment !== '' && account !== ''

export const recordingIdentitySource = {
  isComplete,
  ownerKey: (identity: RecordingIdentity) => ownerKeyOf(identity),

  get(): RecordingIdentity | null {
    const credential = getCurrentCredentialHash()
    if (credential === null) return null
    return { environment: getCurrentOwnerEnvironment(), account: getCurrentRecoveryOwner()?.account ?? '', credential }
  },

  subscribe(listener: () => void): Off {
    return createDisposables(subscribeAccount(listener), subscribeRecoveryOwner(listener)).dispose
  },

  /** Finds the account in the stored binding. Null when there is none, or somebody else has signed in since. */
  async complete(identity: RecordingIdentity): Promise<RecordingIdentity | null> {
    if (isComplete(identity)) return identity
    const owner = await resolveCurrentRecoveryOwner()
    return owner && identity.credential === getCurrentCredentialHash() ? { ...identity, ...owner } : null
  },
}
