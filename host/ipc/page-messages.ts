import type { PortFrame } from './message-port'

/** The preload runtime's configuration, embedded in the preload script's source. */
export interface PageConfig {
  /** Known only to this window's preload script, which sends it with every connection. */
  secret: string
  /** The runtime's own server, for example "127.0.0.1:40123". */
  server: string
  portWorkerSource: string
  addresses: AddressConfig
  /** The window has no title bar, so that its page says what moves it. */
  isFrameless: boolean
  process: { argv: string[]; platform: string; arch: string; versions: Record<string, string | undefined> }
}

/** How custom-scheme URLs are mapped in the browser. */
export interface AddressConfig {
  /** The application's scheme whose pages are at http://localhost, in packaged runs. */
  pageScheme: string | undefined
  schemes: string[]
  /** A secret part of the host names of all other mapped URLs. */
  key: string
}

export type PageToCore =
  | { type: 'invoke'; id: number; channel: string; args: unknown[] }
  | { type: 'send'; channel: string; args: unknown[] }
  | PortFrame

export type CoreToPage =
  | { type: 'reply'; id: number; value: unknown }
  | { type: 'failure'; id: number; error: string }
  | { type: 'message'; channel: string; args: unknown[]; ports: string[] }
  | PortFrame

export interface SyncRequest {
  channel: string
  args: unknown[]
}
