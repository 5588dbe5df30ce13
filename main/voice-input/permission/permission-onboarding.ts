import type { PermissionCenter } from '#main/permission/center'
import { PERMISSION_ACCESS_STEPS } from '#shared/permission-domain/access'
import { isRefusal } from '#shared/permission-domain/readings'
import { cardAction } from '#shared/permission-domain/selectors'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'

export type VoiceKeyboardPermissionGate = 'unlocked' | 'blocked' | 'pending'

export interface OnboardingFacts {
  readonly enabled: boolean
  readonly authenticated: boolean
  readonly guideCompleted: boolean
  readonly historyEntryCount: number
}

interface PermissionOnboardingState {
  /** The user was seen without a permission that dictation needs. */
  readonly sawBlocked: boolean
  /** Whether to open the guide has been decided, and is not asked again. */
  readonly triggered: boolean
}

const DECIDED: PermissionOnboardingState = { sawBlocked: false, triggered: true }

export function classifyVoiceKeyboardPermissionGate({ entries }: PermissionSnapshot): VoiceKeyboardPermissionGate {
  const steps = PERMISSION_ACCESS_STEPS['voice-keyboard']
  if (steps.every((key) => cardAction(key, entries[key]) === 'done')) return 'unlocked'
  const isBlocked = steps.some((key) => {
    const { reading, availability } = entries[key]
    return isRefusal(reading) || reading === 'not-determined' || availability === 'unavailable'
  })
  return isBlocked ? 'blocked' : 'pending'
}

export interface PermissionOnboardingOptions {
  readonly permission: Pick<PermissionCenter, 'getSnapshot' | 'subscribe'>
  isRunning(): boolean
  getOnboardingFacts(): Promise<OnboardingFacts>
  openPermissionAccess(): void
}

export interface PermissionOnboardingWatcher {
  resetForUserSwitch(): void
  dispose(): void
}

/** Opens the guide, once, for a new user who has just granted what dictation needs. */
export function createPermissionOnboardingWatcher(options: PermissionOnboardingOptions): PermissionOnboardingWatcher {
  const { permission } = options
  const readGate = () => classifyVoiceKeyboardPermissionGate(permission.getSnapshot())
  const createState = (): PermissionOnboardingState => ({ sawBlocked: readGate() === 'blocked', triggered: false })

  let state = createState()
  /** Results requested in an earlier generation belong to another user or are stale. */
  let generation = 0
  let isEvaluating = false

  function decide({ enabled, authenticated, guideCompleted, historyEntryCount }: OnboardingFacts): void {
    if (!options.isRunning() || readGate() !== 'unlocked') return
    const isNewUser = !guideCompleted && historyEntryCount === 0
    // Somebody who is signed out, or has switched voice input off, is asked again at the next change.
    if (isNewUser && !(enabled && authenticated)) return
    state = DECIDED
    if (isNewUser) options.openPermissionAccess()
  }

  async function evaluate(): Promise<void> {
    isEvaluating = true
    const own = generation
    try {
      const facts = await options.getOnboardingFacts()
      if (own === generation) decide(facts)
    } catch {
      // The next change of a permission evaluates again.
    } finally {
      if (own === generation) isEvaluating = false
    }
  }

  const unsubscribe = permission.subscribe((snapshot) => {
    const gate = classifyVoiceKeyboardPermissionGate(snapshot)
    if (gate === 'blocked') state = { ...state, sawBlocked: true }
    if (gate === 'unlocked' && state.sawBlocked && !state.triggered && !isEvaluating) void evaluate()
  })

  return {
    resetForUserSwitch() {
      generation += 1
      isEvaluating = false
      state = createState()
    },
    dispose() {
      generation += 1
      unsubscribe()
    },
  }
}
