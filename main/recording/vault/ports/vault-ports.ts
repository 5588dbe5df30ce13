import { randomUUID } from 'node:crypto'
import type { MessageChannelMain } from 'electron'
import type { PcmPortGrant, PcmPortOptions, TranscodeOptions, TranscodePortGrant } from '#shared/ipc/recording-vault'
import { recordingVaultPortsChannels } from '#shared/ipc/recording-vault-channels'
import type { PortGrantEnvelope, VaultPortKind } from '#shared/recording-domain/port-grant'
import { isTrustedVaultPortOrigin, normalizeVaultOrigin } from '#shared/recording-domain/port-origin'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import { toVaultResult } from '../disk/fs-errors'
import type { VaultDisk } from '../disk/vault-disk'
import type { VaultCaller } from '../vault-ipc-binder'
import { createEphemeralOutputs } from './ephemeral-outputs'
import { createPcmPortService, type PcmPortService } from './pcm-port'
import { openPcmWriter } from './pcm-writer'
import { connectPort } from './port-connection'
import { createPortGrantRegistry } from './port-grants'
import type { PortService } from './port-service'
import { createTranscodePortService } from './transcode-port'
import { openTranscodeSession } from './transcode-session'

export interface VaultPortsOptions {
  readonly disk: VaultDisk
  createChannel(): MessageChannelMain
  onEmergencyFault(cause: unknown): void
}

export type VaultPorts = ReturnType<typeof createVaultPorts>

/** Open services with the id of their holder. */
type ServiceTable<Service> = Map<Service, string>

function servicesOf<Service>(table: ServiceTable<Service>, holderId: string | undefined): Service[] {
  return [...table].filter(([, holder]) => holder === (holderId ?? holder)).map(([service]) => service)
}

function resolveTrustedWindowOrigin({ window }: VaultCaller): string {
  const origin = normalizeVaultOrigin(window.webContents.mainFrame.url)
  if (origin === undefined || !isTrustedVaultPortOrigin(origin, origin)) throw new VaultError('ownership-mismatch')
  return origin
}

/** Opens message ports into the vault. Where an operation takes an optional holder, none means every holder. */
export function createVaultPorts({ disk, createChannel, onEmergencyFault }: VaultPortsOptions) {
  const grants = createPortGrantRegistry()
  const outputs = createEphemeralOutputs(disk)
  const writers: ServiceTable<PcmPortService> = new Map()
  const transcodes: ServiceTable<Pick<PortService<never>, 'tearDown'>> = new Map()

  async function deliverPortGrant<Request>(
    caller: VaultCaller,
    envelope: { readonly kind: VaultPortKind; readonly expectedOrigin: string },
    service: PortService<Request>,
  ): Promise<string> {
    const { port1, port2 } = createChannel()
    const grantId = grants.issue(caller.holderId, () => void service.tearDown())
    const settleGrant = () => grants.settle(grantId)
    const handlers = { ...service, warn: disk.warn, onFirstMessage: settleGrant, onRemoteClose: service.disconnect }
    const connection = connectPort(port1, handlers)
    void service.ended.then(settleGrant).then(connection.close)
    try {
      if (!caller.isGone()) {
        const message: PortGrantEnvelope = { grantId, ...envelope }
        caller.window.webContents.postMessage(recordingVaultPortsChannels.portTransfer, message, [port2])
        return grantId
      }
    } catch (cause) {
      disk.warn(`Failed to transfer ${envelope.kind} MessagePort to renderer window`, cause)
    }
    await service.tearDown()
    port2.close()
    throw new VaultError('aborted')
  }

  async function openPcmPort(caller: VaultCaller, recordingId: string, options: PcmPortOptions): Promise<PcmPortGrant> {
    const expectedOrigin = resolveTrustedWindowOrigin(caller)
    await disk.ready()
    const writer = await openPcmWriter(disk, recordingId, options)
    const service = createPcmPortService(writer)
    writers.set(service, caller.holderId)
    void service.ended.then(() => writers.delete(service))
    const grantId = await deliverPortGrant(caller, { kind: 'pcm', expectedOrigin }, service)
    return { grantId, recordingId, channels: options.channels, resumeTailFrame: writer.resumeTailFrame }
  }

  async function openTranscodePort(caller: VaultCaller, options: TranscodeOptions): Promise<TranscodePortGrant> {
    const expectedOrigin = resolveTrustedWindowOrigin(caller)
    await disk.ready()
    const session = await openTranscodeSession(disk, options)
    const sessionId = randomUUID()
    const service = createTranscodePortService(session, async (output, isWanted) => {
      if (options.destination.kind !== 'ephemeral-restore') return
      outputs.add(sessionId, caller.holderId, output)
      if (!isWanted) await outputs.cleanup(sessionId, caller.holderId)
    })
    transcodes.set(service, caller.holderId)
    void service.ended.then(() => transcodes.delete(service))
    const grantId = await deliverPortGrant(caller, { kind: 'transcode', expectedOrigin }, service)
    const { channels, pcmByteLength } = session
    return { grantId, sessionId, recordingId: options.recordingId, channels, pcmByteLength }
  }

  return {
    openPcmPort: (caller: VaultCaller, recordingId: string, options: PcmPortOptions) =>
      toVaultResult(() => openPcmPort(caller, recordingId, options)),
    openTranscodePort: (caller: VaultCaller, options: TranscodeOptions) =>
      toVaultResult(() => openTranscodePort(caller, options)),
    confirmGrant: grants.confirm,
    readOutputRange: outputs.readRange,
    cleanupOutput: outputs.cleanup,
    async flushAndCloseWriters(holderId?: string): Promise<void> {
      await Promise.all(servicesOf(writers, holderId).map((service) => service.tearDown()))
    },
    emergencySyncCloseWriters(holderId?: string): void {
      for (const service of servicesOf(writers, holderId)) {
        try {
          service.emergencySyncClose()
        } catch (cause) {
          onEmergencyFault(cause)
        }
      }
    },
    async abortTranscodes(holderId?: string): Promise<void> {
      const aborting = servicesOf(transcodes, holderId).map((service) => service.tearDown())
      await Promise.all([...aborting, outputs.cleanupAll(holderId)])
    },
  }
}
