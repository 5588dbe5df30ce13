import { EventEmitter } from 'node:events'
import nodeFs from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { BrowserWindow, MessageChannelMain } from 'electron'
import { onTestFinished, vi } from 'vitest'
import { createIpcServer } from '#main/ipc/ipc-server'
import { createSenderPolicy } from '#main/ipc/trusted-sender'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { recordingVaultRequests } from '#shared/ipc/recording-vault'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { FsDriver } from './disk/posix-fs'
import { mountDesktopRecordingVault, type RecordingVaultOptions } from './recording-vault'
import { bindVaultChannels } from './vault-ipc-binder'
import { createVaultReports } from './vault-reports'

export const ORIGIN = 'tessaloom://app'
export const ID = 'local-0a1b2c3d-0000-4000-8000-000000000001'
export const OWNER = { account: 'uid-ida', environment: 'test' }
export const HEADER = { recordingId: ID, owner: OWNER, channels: 1, createdAtMs: 1 } as const

type Operations = DesktopBridge['recordingVault'] &
  DesktopBridge['recordingVaultPorts'] & { confirmPortGrant: DesktopBridge['recordingVaultPorts']['claimPort'] }

/** One end of a message channel. The page's end can also ask and wait for the reply. */
class TestPort extends EventEmitter {
  other: TestPort | undefined
  private lastId = 0
  start(): void {}
  postMessage(data: unknown): void {
    this.other?.emit('message', { data })
  }
  close(): void {
    this.other?.emit('close')
  }
  ask(request: object): Promise<unknown> {
    const id = ++this.lastId
    return new Promise((resolve) => {
      this.on('message', ({ data }) => data.id === id && resolve(data))
      this.postMessage({ ...request, id })
    })
  }
}

function createChannel(): MessageChannelMain {
  const [port1, port2] = [new TestPort(), new TestPort()]
  port1.other = port2
  port2.other = port1
  return { port1, port2 } as unknown as MessageChannelMain
}

/** A real disk on which a test can hold up or fail the writes and syncs of files. */
function createFaultyDisk() {
  const faults: { beforeWrite?(file: string): unknown; beforeSync?(file: string): unknown } = {}
  const driver: FsDriver = {
    ...nodeFs,
    async open(file, ...rest) {
      const handle = await nodeFs.open(file, ...rest)
      const { write, sync } = handle
      const after =
        (hook: keyof typeof faults, method: (...args: never[]) => unknown) =>
        async (...args: never[]) => {
          await faults[hook]?.(String(file))
          return method.apply(handle, args)
        }
      return Object.assign(handle, { write: after('beforeWrite', write), sync: after('beforeSync', sync) })
    },
  }
  return { faults, driver }
}

export function failWithFullDisk(): never {
  throw Object.assign(new Error('no space left'), { code: 'ENOSPC' })
}

/** The whole vault behind its real channels, on a temporary folder, with windows that are plain objects. */
export async function startVault(options: Partial<RecordingVaultOptions> = {}) {
  const folder = await nodeFs.mkdtemp(path.join(tmpdir(), 'vault-'))
  const rootDir = path.join(folder, 'recordings')
  const log = { debug: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn() }
  const reporter = {
    reportDesktopError: vi.fn(),
    reportDesktopWarning: vi.fn(),
    addDesktopBreadcrumb() {},
    getRecentMainFaults: () => [],
  }
  const windows: BrowserWindow[] = []
  const shared = { appOrigins: [ORIGIN], reports: createVaultReports({ log, reporter }), getWindows: () => windows }
  const { faults, driver } = createFaultyDisk()
  const vault = mountDesktopRecordingVault({
    ...shared,
    rootDir,
    driver,
    createChannel,
    apiBaseUrl: 'http://127.0.0.1:1',
    getToken: async () => 'token',
    showSaveDialog: async (_, { defaultPath = '' }) => ({ canceled: false, filePath: defaultPath }),
    getDefaultDirectory: () => folder,
    openPath: async () => '',
    ...options,
  })
  onTestFinished(() => vault.dispose().then(() => nodeFs.rm(folder, { recursive: true, force: true, maxRetries: 3 })))

  const listeners = new Map<string, (...args: never[]) => unknown>()
  const senders = createSenderPolicy({ pageOrigins: [ORIGIN] })
  const ipcMain = { handle: (channel: string, listener: never) => void listeners.set(channel, listener), on: vi.fn() }
  const ipc = createIpcServer({ ipcMain, senders, log, reportFault() {} })
  bindVaultChannels({ ...shared, ipc, loadHandlers: async () => vault.handlers, onHolderLost: vault.releaseHolder })

  let lastPageId = 0
  function openPage({ url = `${ORIGIN}/boards`, isManaged = true } = {}) {
    const ports: TestPort[] = []
    const contents = Object.assign(new EventEmitter(), {
      id: ++lastPageId,
      mainFrame: { url },
      isDestroyed: () => false,
      send: vi.fn(),
      postMessage: (_channel: string, _envelope: unknown, transfer: TestPort[]) => ports.push(...transfer),
    })
    const window = Object.assign(new EventEmitter(), {
      webContents: contents,
      isDestroyed: () => false,
    }) as unknown as BrowserWindow
    senders.register(window)
    if (isManaged) windows.push(window)
    const event = { sender: contents, senderFrame: contents.mainFrame }
    const methods = Object.keys(recordingVaultRequests).map((channel) => [
      channel.split(':').at(-1),
      (...args: never[]) => listeners.get(channel)?.(event as never, ...args),
    ])
    return {
      ...(Object.fromEntries(methods) as Operations),
      contents,
      navigate: (to = url, isSameDocument = false) =>
        contents.emit('did-start-navigation', { url: to, isMainFrame: true, isSameDocument }),
      takePort(): TestPort {
        const port = ports.shift()
        if (port === undefined) throw new Error('No port was sent')
        return port
      },
    }
  }

  const page = openPage()
  const fileOf = (name: string) => path.join(rootDir, ID, name)
  return {
    vault,
    page,
    openPage,
    folder,
    rootDir,
    fileOf,
    faults,
    driver,
    reporter,
    /** Asks for a medium as a page of that origin does. */
    getMedia: (url: string, init: RequestInit = {}, initiatorOrigin = ORIGIN) =>
      vault.handleMediaRequest(Object.assign(new Request(url, init), { initiatorOrigin })),
    async storePcm(payload: number[] | Uint8Array): Promise<void> {
      unwrapVaultResult(await page.initPcm(HEADER))
      await nodeFs.appendFile(fileOf('pcm.bin'), new Uint8Array(payload))
    },
    readPayload: async () => [...(await nodeFs.readFile(fileOf('pcm.bin'))).subarray(4096)],
  }
}
