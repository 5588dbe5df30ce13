// Which link serves which ring, and how links leave the fleet.
import type { RingLink } from '../link/ring-link'
import type { RingFleetKernel } from './fleet-kernel'

export function findRegisteredId({ links }: RingFleetKernel, link: RingLink): string | undefined {
  return [...links].find(([, registered]) => registered === link)?.[0]
}

export function isRegistered({ links }: RingFleetKernel, link: RingLink): boolean {
  return links.get(link.id) === link
}

export function clearOfflineSlowTimerForLink({ offlineSlowTimers }: RingFleetKernel, link: RingLink): void {
  offlineSlowTimers.get(link)?.cancel()
  offlineSlowTimers.delete(link)
}

export function clearAllOfflineSlowTimers(kernel: RingFleetKernel): void {
  for (const link of [...kernel.offlineSlowTimers.keys()]) clearOfflineSlowTimerForLink(kernel, link)
}

/** Registers the link under its id, in place of any other. */
export function registerLink(kernel: RingFleetKernel, link: RingLink): void {
  unregisterLink(kernel, link)
  detachAndDestroyLink(kernel, link.id)
  kernel.links.set(link.id, link)
  kernel.linkTeardowns.set(link, kernel.firmwareService.attachLink(link))
}

function unregisterLink(kernel: RingFleetKernel, link: RingLink): void {
  const ringId = findRegisteredId(kernel, link)
  if (ringId !== undefined) kernel.links.delete(ringId)
  clearOfflineSlowTimerForLink(kernel, link)
  kernel.linkTeardowns.get(link)?.()
  kernel.linkTeardowns.delete(link)
}

export function detachAndDestroyLink(kernel: RingFleetKernel, ringId: string): void {
  const link = kernel.links.get(ringId)
  if (link === undefined) return
  unregisterLink(kernel, link)
  link.destroy()
}

async function disconnectAndDestroyLink(link: RingLink): Promise<void> {
  // It refuses only during a download, which destroying it ends.
  await link.disconnect().catch(() => {})
  link.destroy()
}

async function retireAfterFlash(kernel: RingFleetKernel, link: RingLink, flash: Promise<void>): Promise<void> {
  kernel.retiredFlashes.add(link)
  kernel.syncPowerSaveGuard()
  await flash
  kernel.retiredFlashes.delete(link)
  kernel.syncPowerSaveGuard()
  await disconnectAndDestroyLink(link)
}

/**
 * Takes the link out of the fleet at once, then disconnects and destroys it. A flash that is cut can leave a ring
 * half written, so a flashing link ends in the background, and the computer stays awake for it.
 */
export async function retireLink(kernel: RingFleetKernel, link: RingLink): Promise<void> {
  unregisterLink(kernel, link)
  const flash = link.getRunningFlash()
  if (flash === null) await disconnectAndDestroyLink(link)
  else kernel.trackBackgroundTask(retireAfterFlash(kernel, link, flash))
}

export function retireAllLinks(kernel: RingFleetKernel): Promise<unknown> {
  return Promise.all([...kernel.links.values()].map((link) => retireLink(kernel, link)))
}
