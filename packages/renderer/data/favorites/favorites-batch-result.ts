/*
 * Compares the backend's reply to a batch with the mutations that were sent and turns it into a
 * verdict. The results are matched by position first, then the returned items are parsed and
 * searched for repeated targets. The first mismatch ends the check with its reason code.
 */
import { z } from 'zod'
import type { CallReply } from '#shared/backend-api/call'
import {
  FAVORITE_OUTCOMES,
  FAVORITE_STATES,
  favoriteTargetKey,
  type sendFavoritesBatch,
} from '#shared/backend-api/favorites'
import { type FavoriteItem, favoriteItemSchema, type PendingFavoriteMutation } from './favorites-document'

export type FavoritesBatchResult = CallReply<typeof sendFavoritesBatch>

type Verdict =
  { readonly ok: true; readonly items: FavoriteItem[] } | { readonly ok: false; readonly reasonCode: string }

/**
 * Stricter than the stored item: "unresolved" is no valid state here, the id needs a visible
 * character, and a bad `sortOrder` fails instead of becoming null.
 */
const snapshotSchema = z.array(
  favoriteItemSchema.extend({
    id: z.string().regex(/\S/),
    state: z.enum(FAVORITE_STATES),
    sortOrder: z.int().nonnegative().nullable(),
    favAt: z.number().catch(0),
  }),
)

const refuse = (reasonCode: string): Verdict => ({ ok: false, reasonCode })

/** Only an answer that accounts for every sent mutation may take them off the queue. */
export function validateFavoritesBatchResult(
  { results, items }: FavoritesBatchResult,
  sent: readonly PendingFavoriteMutation[],
): Verdict {
  if (results.length !== sent.length) return refuse('results-count-mismatch')
  for (const [position, { index, mutationId, result }] of results.entries()) {
    if (index !== position) return refuse('result-index-mismatch')
    if (mutationId !== sent[position]?.mutationId) return refuse('mutation-id-mismatch')
    if (!FAVORITE_OUTCOMES.some((outcome) => outcome === result)) return refuse('invalid-outcome-status')
  }
  // One item that does not fit refuses the whole answer, unlike in the stored document, where it
  // is dropped.
  const snapshot = snapshotSchema.safeParse(items).data
  if (snapshot === undefined) return refuse('invalid-snapshot-item')
  if (new Set(snapshot.map(favoriteTargetKey)).size < snapshot.length) return refuse('duplicate-snapshot-target')
  return { ok: true, items: snapshot }
}
