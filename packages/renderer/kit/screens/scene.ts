import type { CallReply, DataCallOptions } from '#shared/backend-api/call'
import type { FakeResponders } from '#shared/ipc/fake-bridge'

export const SCREEN_STATES = ['loading', 'empty', 'failed', 'full'] as const
export type ScreenState = (typeof SCREEN_STATES)[number]

export interface BackendAnswer {
  readonly call: DataCallOptions
  readonly data: unknown
}

export function answer<Call extends DataCallOptions>(call: Call, data: CallReply<Call>): BackendAnswer {
  return { call, data }
}

/** What backend and core answer. */
export interface Scene {
  readonly backend?: readonly BackendAnswer[]
  readonly core?: FakeResponders
  /** What the files at `FILES_URL` hold; null while they load. Without it there are none. */
  readonly fileText?: string | null
}

/**
 * While a screen loads, nothing that its full scene names is answered, and when it fails, all of that is refused, unless
 * these two have scenes of their own.
 */
export interface KitScreen extends Partial<Record<ScreenState, Scene>> {
  readonly route: string
  /** A control to press first. */
  readonly press?: string
  readonly empty: Scene
  readonly full: Scene
}
