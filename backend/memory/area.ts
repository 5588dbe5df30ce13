import { API_CODE } from '#shared/backend-api/codes'
import * as api from '#shared/backend-api/memory'
import { matchesQuery } from '#shared/text/fold-text'
import type { BackendArea } from '../area'
import { ApiRefusal, requireText } from '../http/refusals'

declare module '../account/account-data' {
  interface AccountData {
    /** What the AI remembers about the user, newest first. */
    memories: api.AgentMemory[]
  }
}

export const memoryArea: BackendArea = {
  emptyData: () => ({ memories: [] }),
  start({ routes }) {
    routes.read(api.listMemories, ({ account }) => account.data.memories)

    routes.read(api.searchMemories, ({ account, body }) =>
      account.data.memories.filter(({ content }) => matchesQuery(content, body.keyword)),
    )

    routes.answer(api.createMemory, ({ account: { data }, body }) => {
      if (data.memories.some(({ id }) => id === body.id)) return
      data.memories.unshift({ ...body, createTime: new Date().toISOString() })
    })

    routes.answer(api.updateMemory, ({ account, body: { id, content, replaces } }) => {
      const memory = account.data.memories.find((candidate) => candidate.id === id)
      if (memory === undefined) throw new ApiRefusal(API_CODE.notFound, 'No such memory')
      requireText(replaces, memory.content)
      memory.content = content
    })

    routes.answer(api.deleteMemory, ({ account: { data }, body }) => {
      data.memories = data.memories.filter(({ id }) => id !== body.id)
    })

    routes.answer(api.clearMemories, ({ account }) => {
      account.data.memories = []
    })

    return undefined
  },
}
