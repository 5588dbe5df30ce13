import { MODEL_TIERS, type ModelTier } from '#renderer/data/agent/agent-chat-request'
import { createStoredSetting } from '#renderer/foundation/stored-setting'

export const modelTier = createStoredSetting<ModelTier>({
  key: 'tessaloom.chat.tier',
  parse: (stored) => MODEL_TIERS.find((tier) => tier === stored),
  fallback: 'pro',
})
