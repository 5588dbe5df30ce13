/**
 * How a channel is used:
 * - `request`: a page asks, the core answers later;
 * - `sync`: a page asks and is blocked until the core has answered from memory;
 * - `message`: a page tells the core something and waits for nothing;
 * - `push`: the core tells one window or all of them something;
 * - `port`: the core hands one message port to the window that asked for it.
 */
export type ChannelKind = 'request' | 'sync' | 'message' | 'push' | 'port'

export type ChannelNames<Group extends string, Kinds extends Record<string, ChannelKind>> = {
  readonly [Operation in keyof Kinds & string]: `platform:${Group}:${Operation}`
}

/** Gives the operations of one group their full channel names, in the same order. */
export function nameChannels<Group extends string, Kinds extends Record<string, ChannelKind>>(
  group: Group,
  kinds: Kinds,
): ChannelNames<Group, Kinds> {
  const names = Object.keys(kinds).map((operation) => [operation, `platform:${group}:${operation}`])
  return Object.freeze(Object.fromEntries(names))
}
