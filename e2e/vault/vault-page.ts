import path from 'node:path'
import type { Page } from 'playwright-core'
import { rolldown } from 'rolldown'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import type { PcmPortOptions } from '#shared/ipc/recording-vault'
import type { VaultResult } from '#shared/recording-domain/storage/vault-result'
import { PROJECT_ROOT } from '../lib/application'

export const RECORDING_ID = 'local-0a1b2c3d-0000-4000-8000-000000000001'
export const OWNER = { account: 'uid-ida', environment: 'test' }
export const STEREO_FRAME_BYTES = 12_800

/** The members of the pages' PCM port client that are used here. */
interface FrameWriter {
  writeAt(offset: number, bytes: Uint8Array): Promise<VaultResult>
  sync(): Promise<VaultResult>
  close(): Promise<VaultResult>
}

declare global {
  const vaultClient: {
    createRecordingVaultClient(bridge: DesktopBridge): {
      openPcmTransport(id: string, options: PcmPortOptions): Promise<VaultResult<{ port: MessagePort }>>
      writeAsset(id: string, assetId: string, content: Blob): Promise<VaultResult>
    }
  }
  const pcmPortClient: { createPcmPortClient(options: object): FrameWriter }
  /** Set by `startCapture`. */
  var frameWriter: FrameWriter
}

async function bundleAsGlobal(name: string, file: string): Promise<string> {
  const input = path.join(PROJECT_ROOT, 'packages/renderer/recording/vault', file)
  const bundle = await rolldown({ input, logLevel: 'silent' })
  const { output } = await bundle.generate({ format: 'iife', name })
  return `${output[0].code}\nglobalThis.${name} = ${name};`
}

/** Gives the page the application's own vault clients, as the globals above. */
export async function loadVaultClients(page: Page): Promise<void> {
  await page.waitForURL(({ pathname }) => pathname !== '/')
  const scripts = [
    bundleAsGlobal('vaultClient', 'vault-client.ts'),
    bundleAsGlobal('pcmPortClient', 'pcm-port-client.ts'),
  ]
  // zod checks whether it may compile code. That succeeds inside `evaluate`, but the page's policy forbids it later.
  await page.evaluate('Object.assign((globalThis.__zod_globalConfig ??= {}), { jitless: true })')
  for (const script of await Promise.all(scripts)) await page.evaluate(`(() => {${script}})()`)
}

/** Takes the leases of a stereo recording, creates it, and opens its port as `frameWriter`. */
export async function startCapture(page: Page): Promise<{ leaseIds: string[] }> {
  await loadVaultClients(page)
  return page.evaluate(
    async ({ recordingId, owner }) => {
      const bridge = window.__TESSALOOM__
      function need<Value>(result: VaultResult<Value>): Value {
        if (!result.ok) throw new Error(result.code)
        return result.value
      }
      const writer = need(await bridge.recordingVault.acquireLock('writer', recordingId))
      need(await bridge.recordingVault.initPcm({ recordingId, owner, channels: 2, createdAtMs: 1 }))
      const capturing = need(await bridge.recordingVault.acquireLock('capturing', recordingId))
      const { port } = need(
        await vaultClient.createRecordingVaultClient(bridge).openPcmTransport(recordingId, { channels: 2 }),
      )
      globalThis.frameWriter = pcmPortClient.createPcmPortClient({
        port,
        recordingId,
        channels: 2,
        resumeTailFrame: null,
      })
      return { leaseIds: [capturing.leaseId, writer.leaseId] }
    },
    { recordingId: RECORDING_ID, owner: OWNER },
  )
}
