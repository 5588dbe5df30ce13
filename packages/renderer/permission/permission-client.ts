import { useEffect, useEffectEvent, useState } from 'react'
import { createExternalStore, type ExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { unwrapIpcResult, unwrapIpcResultOr } from '#renderer/foundation/platform/ipc-result'
import { getPlatform, type PlatformEnv } from '#renderer/foundation/platform/platform'
import { isMacDesktop } from '#renderer/foundation/platform/platform-env'
import { permissionSystemSettingsFailed } from '#renderer/messages/permission'
import { toastApi } from '#renderer/ui/toast-api'
import type { PermissionAccessExit, PermissionAccessOptions } from '#shared/ipc/permission'
import { PERMISSION_ACCESS_STEPS, type PermissionAccessContext } from '#shared/permission-domain/access'
import { PERMISSION_READING_VALUES, type PermissionReading } from '#shared/permission-domain/readings'
import { PERMISSION_FACTS, type PermissionKey } from '#shared/permission-domain/registry'
import { cardAction, type PermissionCardAction } from '#shared/permission-domain/selectors'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'
import { createBrowserPermissions, type PermissionSource } from './browser-permissions'

/** The permissions of macOS, which its settings show. Absent on other systems and in a browser. */
export function getPermissionBridge() {
  return getDesktopBridge()?.permission
}

let browserPermissions: PermissionSource | undefined

/** Who answers for the permissions here: the core, or in a browser the browser itself. */
export function getPermissionSource(): PermissionSource | undefined {
  if (getDesktopBridge() !== null) return getPermissionBridge()
  browserPermissions ??= createBrowserPermissions()
  return browserPermissions
}

const store = createExternalStore<PermissionSnapshot | null>(null)
let isFollowing = false

async function followSnapshots(): Promise<void> {
  const source = getPermissionSource()
  if (isFollowing || source === undefined) return
  isFollowing = true
  source.onChanged(store.set)
  const snapshot = unwrapIpcResultOr(await source.getSnapshot(), null)
  // A change that was pushed meanwhile is newer.
  if (store.get() === null) store.set(snapshot)
}

/** The page's one subscription begins with the first component that wants to know. */
const snapshots: ExternalStore<PermissionSnapshot | null> = {
  ...store,
  subscribe(listener) {
    void followSnapshots()
    return store.subscribe(listener)
  },
}

/** What is known of all permissions, or null while nothing is. */
export function usePermissionSnapshot(): PermissionSnapshot | null {
  return useStore(snapshots)
}

export function usePermissionReading(key: PermissionKey): PermissionReading | null {
  return usePermissionSnapshot()?.entries[key].reading ?? null
}

/** Refreshes the microphone permission. */
export async function readMicrophoneReading(): Promise<PermissionReading> {
  const reply = await getPermissionSource()?.getSnapshot()
  const reading = reply?.success ? reply.data.entries.microphone.reading : 'unreadable'
  return PERMISSION_READING_VALUES.includes(reading) ? reading : 'unreadable'
}

/** Runs what a control started, and returns whether it is still in progress. */
export function usePermissionActionRunner(): { pending: boolean; run(action: () => Promise<unknown>): void } {
  const [pending, setPending] = useState(false)

  async function run(action: () => Promise<unknown>): Promise<void> {
    setPending(true)
    try {
      await action()
    } catch {
      // The core has noted the failure; what is shown follows the snapshot, and the user can try again.
    } finally {
      setPending(false)
    }
  }
  return { pending, run: (action) => void run(action) }
}

/** Returns false when the answer is still unknown, since only the use of the permission can prove it. */
export async function grantPermission(key: PermissionKey): Promise<boolean> {
  const reply = await getPermissionSource()?.grant(key)
  return !reply?.success || reply.data.entries[key].availability !== 'unchecked'
}

export async function recheckPermission(key: PermissionKey): Promise<void> {
  await getPermissionSource()?.recheck(key)
}

/** Shows the permission in the system's settings. Never rejects, but says so where there are none. */
export async function openPermissionPane(key: PermissionKey): Promise<void> {
  const reply = await getPermissionSource()?.openPane(key)
  if (reply?.success === false) toastApi.error(permissionSystemSettingsFailed())
}

/** The same for any other of the system's settings, by their URL. */
export function openSystemSettings(url: string): void {
  getPlatform()
    .system.openExternal(url)
    .catch(() => toastApi.error(permissionSystemSettingsFailed()))
}

/** Returns false, without restarting, while a window is recording. */
export async function relaunchApp(): Promise<boolean> {
  const bridge = getDesktopBridge()
  return bridge !== null && unwrapIpcResult(await bridge.recordingCapture.relaunch())
}

export async function openPermissionAccess(
  ...request: [context: PermissionAccessContext, options?: PermissionAccessOptions]
): Promise<void> {
  await getDesktopBridge()?.permissionAccess.open(...request)
}

/** Calls the listener each time the user leaves the access window of this context. */
export function usePermissionAccessExit(
  context: PermissionAccessContext,
  listener: (kind: PermissionAccessExit['kind']) => void,
): void {
  const onExit = useEffectEvent((exit: PermissionAccessExit) => {
    if (exit.context === context) listener(exit.kind)
  })
  useEffect(() => getDesktopBridge()?.permissionAccess.onExit((exit) => onExit(exit)), [])
}

export interface PermissionItem {
  readonly key: PermissionKey
  readonly action: PermissionCardAction
}

/** The permissions that a feature needs and this system has, in the order in which the user is asked. */
export function listPermissionItems(context: PermissionAccessContext, snapshot: PermissionSnapshot): PermissionItem[] {
  return PERMISSION_ACCESS_STEPS[context].flatMap((key) => {
    const action = cardAction(key, snapshot.entries[key])
    return action === null ? [] : { key, action }
  })
}

/** Whether everything that the voice keyboard needs is granted. */
export function isVoiceKeyboardPermissionGranted(snapshot: PermissionSnapshot | null): boolean {
  if (snapshot === null) return false
  // Where a permission does not exist, none is missing.
  const settled = new Set<PermissionCardAction | null>(['done', null])
  return PERMISSION_ACCESS_STEPS['voice-keyboard'].every((key) => settled.has(cardAction(key, snapshot.entries[key])))
}

/** The permissions that a recording needs. */
export const recordingAccess = {
  applies: (env: PlatformEnv): boolean => isMacDesktop(env),
  satisfied: (snapshot: PermissionSnapshot): boolean =>
    PERMISSION_ACCESS_STEPS.recording
      .filter((key) => PERMISSION_FACTS[key].accessRole === 'required')
      .every((key) => cardAction(key, snapshot.entries[key]) === 'done'),
  open: (): Promise<void> => openPermissionAccess('recording'),
}
