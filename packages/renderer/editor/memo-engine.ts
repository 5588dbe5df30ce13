import { getPlatform } from '#renderer/foundation/platform/platform'
import { isInternalBuild } from '#renderer/foundation/platform/platform-env'
import { createStoredSetting } from '#renderer/foundation/stored-setting'

export type MemoEngine = 'v2' | 'block'

export const memoEngineSetting = createStoredSetting<MemoEngine>({
  key: 'tessaloom.memo-engine',
  parse: (stored) => (stored === 'block' ? stored : undefined),
  fallback: 'v2',
})

/** A public build has no switch, so it ignores what is stored. */
export function chosenMemoEngine(): MemoEngine {
  return isInternalBuild(getPlatform().env) ? memoEngineSetting.get() : 'v2'
}
