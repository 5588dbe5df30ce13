import { findChannel } from '#renderer/data/channels/channel-descriptors'
import type { ChannelBindings } from '#renderer/data/channels/channel-queries'
import type { ScheduledTask } from '#shared/backend-api/agent-schedules'

export interface DeliveryTarget {
  readonly channel: string
  readonly externalChatId: string | null
}

export interface DeliveryOption {
  readonly key: string
  readonly kind: 'app' | 'external'
  readonly name: string
  readonly iconUrl?: string
  readonly isCurrent: boolean
  /** Undefined for a channel without a chat to send to. */
  readonly target?: DeliveryTarget
}

const APP = 'app'

/** The application itself, then the connected channels. The task's own channel is listed even when it is not connected. */
export function deliveryOptions(
  { channel, externalChatId }: Pick<ScheduledTask, 'channel' | 'externalChatId'>,
  bindings: ChannelBindings,
  appName: string,
): DeliveryOption[] {
  const bound = Object.entries(bindings).flatMap(([id, { status, externalChatId: chatId, iconUrl }]) =>
    status === 'bound' ? { id, chatId, iconUrl } : [],
  )
  const isListed = channel === APP || bound.some(({ id, chatId }) => id === channel && chatId === externalChatId)
  const own = isListed ? [] : [{ id: channel, chatId: externalChatId ?? undefined, iconUrl: undefined }]
  return [
    {
      key: APP,
      kind: 'app',
      name: appName,
      isCurrent: channel === APP,
      target: { channel: APP, externalChatId: null },
    },
    ...[...own, ...bound].map(
      ({ id, chatId, iconUrl }): DeliveryOption => ({
        key: `${id}:${chatId ?? ''}`,
        kind: 'external',
        name: findChannel(id)?.name() ?? id,
        iconUrl,
        isCurrent: id === channel && (chatId ?? null) === (externalChatId ?? null),
        target: chatId ? { channel: id, externalChatId: chatId } : undefined,
      }),
    ),
  ]
}
