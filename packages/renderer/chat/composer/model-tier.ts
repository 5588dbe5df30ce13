import { createStoredSetting } from '#renderer/foundation/stored-setting'
import { MODEL_TIERS, type ModelTier } from '../engine/agent-chat-request'

export const modelTier = createStoredSetting<ModelTier>({
  key: 'tessaloom.chat.tier',
  parse: (stored) => MODEL_TIERS.find((tier) => tier === stored),
  fallback: 'pro',
})
