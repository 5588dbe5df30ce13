import type { PortFrame } from './message-port'

/** What the preload runtime needs to know; it is written into the text of the preload script. */
export interface PageConfig {
  /** Known to the preload script of this window only, and shown with everything that it sends. */
  secret: string
  /** The runtime's own server, for example "127.0.0.1:40123". */
  server: string
  portWorkerSource: string
  addresses: AddressConfig
  process: { argv: string[]; platform: string; arch: string; versions: Record<string, string | undefined> }
}

/** How the addresses of the application's schemes are shown in the browser. */
export interface AddressConfig {
  /** The application's scheme whose pages are at http://localhost, in packaged runs. */
  pageScheme: string | undefined
  schemes: string[]
  /** Part of the host names of all other addresses; nobody outside the browser knows it. */
  key: string
}

export type PageToCore =
  | { type: 'invoke'; id: number; channel: string; args: unknown[] }
  | { type: 'send'; channel: string; args: unknown[]; ports: string[] }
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
