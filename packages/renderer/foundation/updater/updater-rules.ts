/*
 * Decides from an updater snapshot and the platform what the page offers: a check, an install, a
 * tone for the status and the update prompt. The answers follow from the arguments, except that
 * the prompt also depends on the versions dismissed so far, which `markUpdatePromptDismissed` adds
 * to and `shouldShowUpdatePrompt` reads.
 */
import type { UpdaterPhase, UpdaterSnapshot } from '#shared/ipc/updater'
import type { PlatformEnv } from '../platform/platform'

type Env = Pick<PlatformEnv, 'target' | 'updatesEnabled'>

/**
 * `downloaded` is among them, so no new check starts while an update waits to be installed.
 */
const BUSY_PHASES: readonly UpdaterPhase[] = ['checking', 'downloading', 'downloaded', 'installing']

export function canCheckForUpdates({ target, updatesEnabled }: Env, { phase }: UpdaterSnapshot): boolean {
  return target === 'desktop' && updatesEnabled && !BUSY_PHASES.includes(phase)
}

export function canInstallUpdate({ target }: Pick<Env, 'target'>, { phase }: UpdaterSnapshot): boolean {
  return target === 'desktop' && phase === 'downloaded'
}

export function updateStatusTone({ phase }: UpdaterSnapshot): 'success' | 'error' | 'default' {
  if (phase === 'downloaded') return 'success'
  return phase === 'error' ? 'error' : 'default'
}

/** A build of a change that is still under review. */
export function isPreviewBuildVersion(version: string | undefined): boolean {
  return version?.startsWith('0.0.0-pr.') ?? false
}

/** Lasts as long as the page, so that the prompt comes back after a restart without the update. */
const dismissedVersions = new Set<string>()

/**
 * Dismissing and showing must use the same key: after 1.2.0 is dismissed, 1.3.0 is not in the set
 * and prompts again.
 */
const promptVersion = ({ availableVersion, currentVersion }: UpdaterSnapshot) => availableVersion ?? currentVersion

export function shouldShowUpdatePrompt(options: {
  readonly environment: Pick<Env, 'target'>
  readonly snapshot: UpdaterSnapshot
  readonly pathname: string
}): boolean {
  const { environment, snapshot, pathname } = options
  if (environment.target !== 'desktop' || pathname.startsWith('/settings') || pathname.startsWith('/auth')) return false
  // A running install shows even for a dismissed version, though not on the pages excluded above.
  if (snapshot.phase === 'installing') return true
  return snapshot.phase === 'downloaded' && !dismissedVersions.has(promptVersion(snapshot) ?? '')
}

export function markUpdatePromptDismissed(snapshot: UpdaterSnapshot): void {
  const version = promptVersion(snapshot)
  if (version !== undefined) dismissedVersions.add(version)
}
