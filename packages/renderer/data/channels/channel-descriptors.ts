import * as m from '#renderer/messages/channels'

/** A chat application that the account can be connected to. */
export interface ChannelDescriptor {
  readonly id: string
  /** In the current language. */
  readonly name: () => string
  /** Shown under the QR code. */
  readonly scanHint?: () => string
  /** Whether the user can also connect it by opening a link on this device. */
  readonly allowsLink?: true
}

/** In the order of the list. The backend decides which of them an account is offered. */
export const CHANNELS: readonly ChannelDescriptor[] = [
  { id: 'wechat', name: m.channelWeChat, scanHint: () => m.channelScanHint({ channel: m.channelWeChat() }) },
  {
    id: 'telegram',
    name: () => 'Telegram',
    scanHint: () => m.channelScanHint({ channel: 'Telegram' }),
    allowsLink: true,
  },
]

export function findChannel(id: string | null): ChannelDescriptor | undefined {
  return CHANNELS.find((channel) => channel.id === id)
}
