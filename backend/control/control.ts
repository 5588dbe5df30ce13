import type { z } from 'zod'
import { controlCommandSchema } from '#shared/backend-api/control'
import { SENTENCE_POLISH_STATUS_MESSAGE_ID, sentencePolishStatusMessage } from '#shared/backend-api/dictation-messages'
import type { Account, AccountStore } from '../account/account-store'
import type { SignInRules } from '../account/auth-calls'
import type { Captcha } from '../account/captcha'
import type { FileStore } from '../files/file-store'
import type { SocketHub } from '../socket/socket-hub'
import type { SpeechJobs } from '../speech/speech-jobs'
import type { CallLog } from './call-log'
import type { Rules } from './rules'

interface ControlOptions {
  readonly store: AccountStore
  readonly files: FileStore
  readonly sockets: SocketHub
  readonly speech: SpeechJobs
  readonly rules: Rules
  readonly log: CallLog
  readonly captcha: Captcha
  readonly signIn: SignInRules
}

type Command = z.output<typeof controlCommandSchema>
type CommandOf<Name extends Command['do']> = Extract<Command, { do: Name }>

/** Carries out what tests order: one command or a list of them; the result is that of the last one. */
export function createControl(options: ControlOptions) {
  const { store, files, sockets, speech, rules, log, captcha, signIn } = options

  /** The one account that the command names, else all of them. */
  function accountsOf({ account }: { account?: string | undefined }): Account[] {
    return account === undefined ? [...store.all()] : [store.open(account)]
  }

  function push({ messageId, data, ...command }: CommandOf<'push'>): void {
    const isPolish = messageId === SENTENCE_POLISH_STATUS_MESSAGE_ID
    const bytes = isPolish ? sentencePolishStatusMessage.encode(data) : Buffer.from(JSON.stringify(data))
    for (const { name } of accountsOf(command)) sockets.sendToPages(name, messageId, bytes)
  }

  function changeSignIn({ revoke, captcha: needsCaptcha, mainland, ...command }: CommandOf<'auth'>): void {
    if (needsCaptcha !== undefined) signIn.needsCaptcha = needsCaptcha
    if (mainland !== undefined) signIn.isMainland = mainland
    if (!revoke) return
    for (const { name } of accountsOf(command)) store.tokensOf(name).forEach(store.signOut)
    store.save()
    sockets.closeUnauthorized()
  }

  function state({ get, set, ...command }: CommandOf<'state'>): unknown {
    if (get === 'captchaLeft') return captcha.lastLeft()
    const [account] = accountsOf(command)
    if (account === undefined) return undefined
    if (set !== undefined) {
      writePath(account.data, set.path.split('.'), set.value)
      store.save()
    }
    return get === undefined ? undefined : readPath(account.data, get.split('.'))
  }

  function reset({ account }: CommandOf<'reset'>): void {
    rules.reset(account)
    log.clear(account)
    speech.resetRules(account)
    sockets.reset(account)
    if (account === undefined) Object.assign(signIn, { needsCaptcha: false, isMainland: false })
    for (const { name } of accountsOf({ account })) store.reset(name)
    store.save()
  }

  function run(command: Command): unknown {
    switch (command.do) {
      case 'rule':
        return void rules.add(command)
      case 'speech':
        return void speech.addRule(command)
      case 'sockets':
        return sockets.command(command)
      case 'push':
        return push(command)
      case 'auth':
        return changeSignIn(command)
      case 'expireFiles':
        return accountsOf(command).forEach(files.expireUrls)
      case 'state':
        return state(command)
      case 'log': {
        const entries = log.read(command.account, command.since)
        if (command.clear) log.clear(command.account)
        return entries
      }
      case 'reset':
        return reset(command)
    }
  }

  return function control(body: unknown): unknown {
    // All are checked before the first takes effect.
    const commands = controlCommandSchema.array().parse(Array.isArray(body) ? body : [body])
    return commands.map(run).at(-1)
  }
}

function readPath(value: unknown, keys: readonly string[]): unknown {
  return keys.reduce<unknown>((inner, key) => (inner as Record<string, unknown> | undefined)?.[key], value)
}

function writePath(target: object, keys: readonly string[], value: unknown): void {
  const owner = readPath(target, keys.slice(0, -1))
  if (typeof owner !== 'object' || owner === null) throw new Error(`No such state: ${keys.join('.')}`)
  Object.assign(owner, { [keys.at(-1) ?? '']: value })
}
