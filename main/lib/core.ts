import type { IpcServer } from '#main/ipc/ipc-server'
import type { Broadcast } from '#main/ipc/push'
import type { SenderPolicy } from '#main/ipc/trusted-sender'
import type { HelperLookup } from './helper-lookup'
import type { HostPlatform } from './host-platform'
import type { MainLogger } from './logger'
import type { DesktopReporter } from './reporter'

/** A plain quit, or a quit into an update install, which can still be called off. */
export type QuitTarget = 'quit' | 'update'

/** A feature's share in quitting. Steps run one after another, in the order in which the features are wired. */
export interface QuitStep {
  /** Runs before the pages are asked, and may ask the user. False refuses the quit. */
  confirm?(): Promise<boolean>
  /** Runs once every page has agreed to leave, and makes the feature's data safe. A rejection cancels the quit. */
  finalize(target: QuitTarget): Promise<void> | void
  /** Runs when a quit failed after `finalize` had started. */
  recover?(): Promise<void> | void
  /** Runs when the approved quit starts to close the windows. Nothing waits for it. */
  onQuitting?(): void
}

export interface Lifecycle {
  /** True from the moment that all pages have agreed to a quit. */
  isQuitting(): boolean
  onQuit(step: QuitStep): void
  /** Quits as the user would, and starts the application again unless the quit is refused. */
  relaunch(): Promise<void>
  /** Like `relaunch`, for a caller that has already asked the pages to leave. */
  relaunchPrepared(): Promise<void>
  /** Quits without asking the pages again. `exit` installs an update and returns whether the process is ending. */
  commitPrepared(exit?: () => Promise<boolean>): Promise<void>
}

/** What every feature of the core may use. Each `wire-<feature>.ts` takes the members it needs. */
export interface Core extends Lifecycle {
  readonly platform: HostPlatform
  readonly log: MainLogger
  readonly reporter: DesktopReporter
  readonly ipc: IpcServer
  readonly senders: SenderPolicy
  readonly broadcast: Broadcast
  readonly helpers: HelperLookup
  /** The user-data folder. */
  readonly userData: string
  /** The folder of the application's pictures. */
  readonly assetsPath: string
  readonly bridgePath: string
  /** Where the pages are served. */
  readonly baseUrl: string
  /** The origins of our own pages. */
  readonly pageOrigins: readonly string[]
  readonly apiBaseUrl: string
  /** Defers work until the main window has painted. Register channels at once and let their handlers wait. */
  afterFirstFrame(name: string, run: () => Promise<void> | void): void
}
