import type { BrowserWindow, WebContents } from 'electron'
import type { BareFailure, IpcServer } from '#main/ipc/ipc-server'
import { createOwnerRegistry, type OwnerLoss } from '#main/transfers/owner-registry'
import type { BareArgs, BareReply } from '#shared/ipc/contracts'
import { recordingVaultRequests } from '#shared/ipc/recording-vault'
import { type VaultFailure, vaultErr } from '#shared/recording-domain/storage/vault-result'
import type { VaultReports } from './vault-reports'

/** The document that made a request. */
export interface VaultCaller {
  readonly window: BrowserWindow
  /** The page's id. It stays the same across a reload. */
  readonly holderId: string
  /** True once this document has gone. Nothing may be handed to it then, since nobody would release it. */
  isGone(): boolean
}

type VaultChannel = keyof typeof recordingVaultRequests

export type VaultHandlers = {
  readonly [Channel in VaultChannel]: (
    caller: VaultCaller,
    ...args: BareArgs<Channel>
  ) => BareReply<Channel> | Promise<BareReply<Channel>>
}

export interface VaultIpcBinderOptions {
  readonly ipc: Pick<IpcServer, 'createBareIpcHandler'>
  readonly appOrigins: readonly string[]
  readonly reports: VaultReports
  getWindows(): readonly BrowserWindow[]
  loadHandlers(): Promise<VaultHandlers>
  onHolderLost(holderId: string, loss: OwnerLoss): void
}

/** Registers every vault channel for the pages of managed windows. Only a code ever reaches a page as a failure. */
export function bindVaultChannels(options: VaultIpcBinderOptions): void {
  const { ipc, appOrigins, reports, getWindows, loadHandlers, onHolderLost } = options
  const callers = new Map<number, VaultCaller>()
  const owners = createOwnerRegistry({
    appOrigins,
    getWindows,
    onOwnerLost(pageId, loss) {
      callers.delete(pageId)
      onHolderLost(String(pageId), loss)
    },
  })

  function admit(page: WebContents): VaultCaller | null {
    const window = owners.ownerWindow(page)
    if (window === null) return null
    const pageId = page.id
    const caller: VaultCaller = callers.get(pageId) ?? {
      window,
      holderId: String(pageId),
      isGone: () => callers.get(pageId) !== caller || window.isDestroyed(),
    }
    callers.set(pageId, caller)
    return caller
  }

  function refuseSender(): VaultFailure {
    reports.untrustedSender()
    return vaultErr('ownership-mismatch')
  }

  function describeFailure(channel: string, { kind, cause }: BareFailure): VaultFailure {
    if (kind === 'sender') return refuseSender()
    if (kind === 'arguments') return vaultErr('invalid-key')
    const operation = channel.slice(channel.lastIndexOf(':') + 1)
    return vaultErr(reports.fault(cause, operation, ['ipc-unexpected', operation]))
  }

  function bind<Channel extends VaultChannel>(channel: Channel): void {
    // Every vault reply is a `VaultResult`, which the compiler cannot see for a channel that is not yet known.
    const asReply = (failure: VaultFailure) => failure as BareReply<Channel>
    ipc.createBareIpcHandler(
      channel,
      async (page, ...args): Promise<BareReply<Channel>> => {
        const caller = admit(page)
        if (caller === null) return asReply(refuseSender())
        const handler: VaultHandlers[Channel] = (await loadHandlers())[channel]
        return caller.isGone() ? asReply(vaultErr('aborted')) : handler(caller, ...args)
      },
      (failure) => asReply(describeFailure(channel, failure)),
    )
  }

  for (const channel of Object.keys(recordingVaultRequests) as VaultChannel[]) bind(channel)
}
