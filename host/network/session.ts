import { assertReady } from '../app/readiness'
import { runtime } from '../browser/runtime'
import { followPrivacy, readPrivacy } from '../desktop/privacy'
import { HostObject } from '../host-object'
import type { WebFrameMain } from '../page/web-frame'
import { protocol } from './protocol'
import { resolveSystemProxy } from './system-proxy'
import { WebRequest } from './web-request'

type RequestHandler = (
  contents: object | null,
  permission: string,
  callback: (isGranted: boolean) => void,
  details: object,
) => void
type CheckHandler = (contents: object | null, permission: string, origin: string, details: object) => boolean

interface MediaUse {
  readonly mediaTypes: readonly ('audio' | 'video')[]
  /** Otherwise an empty frame that the page made, and which has its origin. */
  readonly isMainFrame: boolean
}

/** Maps Electron's storage names to the browser's. */
const STORAGES: Record<string, string> = {
  cookies: 'cookies',
  filesystem: 'fileSystems',
  indexdb: 'indexedDB',
  localstorage: 'localStorage',
  shadercache: 'cache',
  websql: 'webSQL',
  serviceworkers: 'serviceWorkers',
  cachestorage: 'cacheStorage',
}

/** Maps the browser's permission names to Electron's. */
const PERMISSIONS: Record<string, string> = {
  microphone: 'media',
  camera: 'media',
  notifications: 'notifications',
  'clipboard-read': 'clipboard-read',
  'clipboard-write': 'clipboard-sanitized-write',
  'screen-wake-lock': 'screen-wake-lock',
  'persistent-storage': 'persistent-storage',
}

const DEVICES = ['microphone', 'camera']

/** The browser profile that all pages share. */
export class Session extends HostObject {
  readonly webRequest = new WebRequest()
  readonly protocol = protocol
  /** By browser origin: the permissions that the application allows. */
  private readonly allowed = new Map<string, Set<string>>()
  private userAgent: string | undefined
  private requestHandler: RequestHandler | null = null
  private checkHandler: CheckHandler | null = null

  getUserAgent(): string {
    return this.userAgent ?? runtime().userAgent
  }

  async resolveProxy(url: string): Promise<string> {
    return resolveSystemProxy(url)
  }

  /** Applies to pages opened from now on. */
  setUserAgent(userAgent: string): void {
    this.userAgent = userAgent
  }

  setPermissionRequestHandler(handler: RequestHandler | null): void {
    this.requestHandler = handler
  }

  setPermissionCheckHandler(handler: CheckHandler | null): void {
    this.checkHandler = handler
  }

  async clearStorageData({ origin, storages }: { origin?: string; storages?: string[] } = {}): Promise<void> {
    const { browser, addresses } = runtime()
    const kinds = (storages ?? Object.keys(STORAGES)).map((name) => [STORAGES[name] ?? name, true])
    const scope = origin === undefined ? {} : { origins: [addresses.toBrowser(origin)] }
    await browser.call('browsingData.remove', scope, Object.fromEntries(kinds))
  }

  async clearCache(): Promise<void> {
    // The browser also lists the visited pages, which Electron does not.
    await runtime().browser.call('browsingData.remove', {}, { cache: true, history: true })
  }

  /** Denies everything by default, so that the browser never prompts, and follows the system's privacy settings. */
  async followPermissions(): Promise<void> {
    for (const device of DEVICES) {
      followPrivacy(device, () => {
        // Fails only when the browser is closing.
        for (const origin of this.allowed.keys()) this.applyPermissions(origin, [device]).catch(() => {})
      })
    }
    await Promise.all(Object.keys(PERMISSIONS).map((name) => setPermission(name, 'denied')))
  }

  /** Sets the page's permissions in the browser before the page requests them. */
  async grantPermissions(contents: object, frame: WebFrameMain): Promise<void> {
    const isGranted = (permission: string) =>
      this.checkHandler?.(contents, permission, frame.origin, { requestingUrl: frame.url, isMainFrame: true }) ?? true
    const allowed = Object.entries(PERMISSIONS).filter(([, permission]) => isGranted(permission))
    this.allowed.set(frame.browserOrigin, new Set(allowed.map(([name]) => name)))
    await this.applyPermissions(frame.browserOrigin, Object.keys(PERMISSIONS))
  }

  /** Checks a request for a device with the application's handler and the system's privacy settings. */
  async requestMedia(contents: object, frame: WebFrameMain, { mediaTypes, isMainFrame }: MediaUse): Promise<boolean> {
    const requestingUrl = isMainFrame ? frame.url : 'about:blank'
    const details = { requestingUrl, isMainFrame, securityOrigin: `${frame.origin}/`, mediaTypes }
    const isAllowed = await new Promise((resolve) => {
      if (this.requestHandler === null) resolve(true)
      else this.requestHandler(contents, 'media', resolve, details)
    })
    // The browser must have seen the latest privacy settings before the page opens the device.
    await this.applyPermissions(frame.browserOrigin, DEVICES)
    const devices = mediaTypes.map((type) => (type === 'audio' ? 'microphone' : 'camera'))
    return Boolean(isAllowed) && devices.every((device) => readPrivacy(device) === 'granted')
  }

  /** The browser enforces these in every frame of the origin, including those without a preload script. */
  private async applyPermissions(origin: string, names: string[]): Promise<void> {
    const isGranted = (name: string) =>
      this.allowed.get(origin)?.has(name) && (!DEVICES.includes(name) || readPrivacy(name) === 'granted')
    await Promise.all(names.map((name) => setPermission(name, isGranted(name) ? 'granted' : 'denied', origin)))
  }
}

async function setPermission(name: string, setting: 'granted' | 'denied', origin?: string): Promise<void> {
  await runtime().browser.devTools.send('Browser.setPermission', { permission: { name }, setting, origin })
}

export const defaultSession = new Session()

export const session = {
  get defaultSession(): Session {
    assertReady('session')
    return defaultSession
  },
}
