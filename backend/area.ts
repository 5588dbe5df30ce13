import type { IncomingMessage, ServerResponse } from 'node:http'
import type { z } from 'zod'
import type { controlCommandSchema } from '#shared/backend-api/control'
import type { AccountData } from './account/account-data'
import type { Account, AccountStore } from './account/account-store'
import type { SignInCodes } from './account/sign-in-codes'
import type { CallLog } from './control/call-log'
import type { Rules } from './control/rules'
import type { Certificate } from './devices/certificate'
import type { FileStore } from './files/file-store'
import type { CallRoutes } from './http/call-routes'
import type { LanguageModel } from './model/language-model'
import type { createNoteSearch } from './notes/note-search'
import type { SocketHub } from './socket/socket-hub'
import type { Speech } from './speech/speech'

export type Command = z.output<typeof controlCommandSchema>
export type CommandOf<Name extends Command['do']> = Extract<Command, { do: Name }>
export type CommandHandlers = { readonly [Name in Command['do']]?: (command: CommandOf<Name>) => unknown }

/** What all areas share. */
export interface BackendServices {
  readonly routes: CallRoutes
  readonly store: AccountStore
  readonly files: FileStore
  readonly sockets: SocketHub
  readonly rules: Rules
  readonly log: CallLog
  /** For what is served over HTTPS. */
  readonly certificate: Certificate
  /** Whether it keeps somebody's own notes, as after `npm start`. Otherwise tests and developers can steer it. */
  readonly isClosed: boolean
  /** Null on an open server, where everybody signs in with the same code. */
  readonly signInCodes: SignInCodes | null
  readonly speech: Speech
  /** Null on an open server without one, which answers by simple rules. */
  readonly model: LanguageModel | null
  /** The notes that hold all these words. */
  readonly searchNotesOf: ReturnType<typeof createNoteSearch>
  /** The built program that reads the text of attached files. */
  readonly fileReader: string | undefined
}

/** Serves the pages and calls of one outside service, which lie below `/outside/<name>/`. */
export type OutsideService = (request: IncomingMessage, response: ServerResponse, url: URL) => unknown

/** What an area offers besides its calls. */
export interface RunningArea {
  /** Fills a new account with sample content. */
  seed?(account: Account): void
  /** Adds generated records for `{ do: 'state', seed: { <name>: count } }`. */
  readonly generators?: Readonly<Record<string, (account: Account, count: number) => void>>
  /** Values outside any account for `{ do: 'state', get: <name> }`. */
  readonly readers?: Readonly<Record<string, () => unknown>>
  readonly commands?: CommandHandlers
  /** Stand-ins for services of other companies, by name. */
  readonly outside?: Readonly<Record<string, OutsideService>>
  /** Does what is due by now. Called twice a minute, unless the backend was started for tests. */
  tick?(): void
  /** Undoes the area's control commands, for one account or for all. */
  reset?(accountName: string | undefined): void
  close?(): Promise<void>
}

/** One feature's share of the backend. It declares its stored fields by augmenting `AccountData`. */
export interface BackendArea {
  emptyData?(accountName: string): Partial<AccountData>
  /** Registers the area's calls. */
  start(services: BackendServices): RunningArea | undefined
}
