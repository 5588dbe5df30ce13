import { type ChannelGroup, channelKinds, platformChannels } from '#shared/ipc/channels'
import type { BridgeNamespace } from '#shared/ipc/desktop-bridge'
import { invoke, listen } from './core'

const subscriptionName = (operation: string) => `on${operation.charAt(0).toUpperCase()}${operation.slice(1)}`

/**
 * Builds a group's methods from the channel catalogue: a request becomes a method of the same name, a push becomes a
 * subscription. Operations that the bridge implements itself are skipped.
 */
export function createNamespace<Group extends ChannelGroup>(
  group: Group,
  ownOperations: readonly string[] = [],
): BridgeNamespace<Group> {
  const channels: Readonly<Record<string, string>> = platformChannels[group]
  const methods: Record<string, unknown> = {}
  for (const [operation, kind] of Object.entries(channelKinds[group])) {
    const channel = channels[operation]
    if (channel === undefined || ownOperations.includes(operation)) continue
    if (kind === 'request') methods[operation] = (...args: unknown[]) => invoke(channel, ...args)
    if (kind === 'push') {
      methods[subscriptionName(operation)] = (listener: (...payload: unknown[]) => void) => listen(channel, listener)
    }
  }
  return methods as BridgeNamespace<Group>
}
