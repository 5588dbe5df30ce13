import { createRecord } from '../account/account-data'
import type { BackendArea } from '../area'
import { addAgentCalls } from './agent-calls'
import { type Chat, createAgentRuns } from './agent-runs'
import { addComposeCalls } from './compose-calls'

declare module '../account/account-data' {
  interface AccountData {
    chats: Record<string, Chat>
  }
}

export const agentArea: BackendArea = {
  emptyData: () => ({ chats: createRecord() }),
  start({ routes, store }) {
    addComposeCalls(routes)
    addAgentCalls(routes, { runs: createAgentRuns({ onChange: store.save }) })
  },
}
