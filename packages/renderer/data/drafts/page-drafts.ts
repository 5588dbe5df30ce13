import { createExternalStore } from '#renderer/foundation/browser/external-store'
import {
  listLocalPreferenceKeys,
  readLocalPreference,
  writeLocalPreference,
} from '#renderer/foundation/browser/local-preference'
import { accountStorageKey } from '#renderer/foundation/session/account-storage'
import { subscribeAccount } from '#renderer/foundation/session/session'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import { withinBudget } from '#shared/async/within-budget'
import type { DraftContext } from './draft-context'
import { openDraftJournal } from './draft-journal'
import { createDraftStorage } from './draft-storage'

const RESTORE_BUDGET_MS = 3000

let hasReported = false

/** Local storage still has the drafts, so the user is not told. */
function reportJournalFailure(error: unknown): void {
  if (!hasReported) reportRendererError(error, 'unknown', { level: 'warning', scope: 'draft-journal' })
  hasReported = true
}

const storage = createDraftStorage({
  local: { read: readLocalPreference, write: writeLocalPreference, keys: listLocalPreferenceKeys },
  journal: openDraftJournal(reportJournalFailure),
})

/** A note must not open its drafts before this is true. */
export const areDraftsRestored = createExternalStore(false)

void withinBudget(storage.restore().catch(reportJournalFailure), RESTORE_BUDGET_MS).then(() =>
  areDraftsRestored.set(true),
)

/** Bound to the token, so a draft never moves to the account that signs in next. */
export function draftContextOf(token: string): DraftContext {
  return { storage, account: () => accountStorageKey('', token), fallback: accessTokenDigest(token), subscribeAccount }
}
