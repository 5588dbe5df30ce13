import { sendFavoritesBatch } from '#shared/backend-api/favorites'
import type { BackendArea } from '../area'
import { applyMutation, listFavorites, type StoredFavorite } from './stored-favorites'

const REMEMBERED_MUTATIONS = 1000

declare module '../account/account-data' {
  interface AccountData {
    favorites: StoredFavorite[]
    /** The ids of the latest mutations, so that a batch that is sent again changes nothing. */
    favoriteMutationIds: string[]
  }
}

export const favoritesArea: BackendArea = {
  emptyData: () => ({ favorites: [], favoriteMutationIds: [] }),
  start({ routes }) {
    routes.answer(sendFavoritesBatch, ({ account: { data }, body }) => {
      const results = body.mutations.map((mutation, index) => {
        const { mutationId } = mutation
        if (data.favoriteMutationIds.includes(mutationId)) return { index, mutationId, result: 'unchanged' }
        data.favoriteMutationIds = [...data.favoriteMutationIds, mutationId].slice(-REMEMBERED_MUTATIONS)
        return { index, mutationId, result: applyMutation(data, mutation) }
      })
      return { results, items: listFavorites(data) }
    })

    return undefined
  },
}
