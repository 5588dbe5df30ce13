import { z } from 'zod'
import { SYNC_STATUSES } from './external-calendars'

/**
 * The test control of the fake cloud: `POST /control` at its origin, one command or a list of them, answered
 * by `{ ok: true, result }` with the last command's result, or `{ ok: false, error }`.
 * Commands with an `account` concern that account alone, so that tests run side by side.
 */
const account = z.string().optional()
/** How often the command takes effect; 0 = until reset. */
const times = z.number().int().min(0).default(1)
const json = z.record(z.string(), z.unknown())

/** What happens to a matching call. With only `delayMs` the call is just slow. */
const controlEffectSchema = z.strictObject({
  delayMs: z.number().optional(),

  /** Answered instead of the real answer, and nothing is stored. */
  status: z.number().optional(),
  code: z.number().optional(),
  desc: z.string().optional(),
  body: z.unknown().optional(),
  raw: z.string().optional(),
  headers: z.record(z.string(), z.string().nullable()).optional(),

  /** The real answer with these members of its `data` changed. */
  patch: json.optional(),
  /** The connection is cut, before or after the call took effect. */
  drop: z.enum(['before', 'after']).optional(),
  /** Answered like a success, but nothing is stored. */
  pretend: z.literal(true).optional(),

  /** The body is never read. */
  stallRequest: z.literal(true).optional(),
  /** After this many bytes of the reply the connection is cut, or stalls. */
  cutAnswerAt: z.number().optional(),
  stallAnswerAt: z.number().optional(),

  stream: z
    .strictObject({
      /** Instead of the real events. */
      events: z.array(z.strictObject({ event: z.string(), data: z.unknown() })).optional(),
      /** Before each event. */
      pauseMs: z.number().optional(),
      /** The connection is cut after so many events. */
      cutAfter: z.number().optional(),
      /** One byte at a time. */
      splitBytes: z.literal(true).optional(),
      /** The event of this index has data that is not JSON. */
      badFrameAt: z.number().optional(),
    })
    .optional(),
})
export type ControlEffect = z.infer<typeof controlEffectSchema>

const rule = controlEffectSchema.extend({
  do: z.literal('rule'),
  account,
  /** As its call declares it, with "*" for any part; "#280" for a socket message; "<file>" or "<firmware>" for content; "<crash-report>". */
  path: z.string(),
  method: z.string().optional(),
  bodyIncludes: z.string().optional(),
  times,
  /** Skips this many matching calls first. */
  skip: z.number().int().min(0).default(0),
})

/** The next dictations and polish uploads. */
const speech = z.strictObject({
  do: z.literal('speech'),
  account,
  /** Heard instead of what was said; the polish level still applies. */
  text: z.string().optional(),
  /** Between the end of the audio and the text. */
  delayMs: z.number().optional(),
  /** The business code that refuses the audio at its end. */
  code: z.number().optional(),
  ready: z.enum(['never', 'before-reply']).optional(),
  /** How the text is returned; by default both ways. */
  result: z.enum(['push', 'push-without-text']).optional(),
  times,
})

const sockets = z.strictObject({
  do: z.literal('sockets'),
  account,
  kind: z.enum(['sync', 'dictation', 'captions']).optional(),
  /** Close the open sockets with this code. */
  close: z.number().optional(),
  /** Cut them without a closing handshake. */
  terminate: z.literal(true).optional(),
  /** Refuse new ones until reset. */
  refuse: z.boolean().optional(),
})

/** How the next writes to external calendars end. By default they are through after two questions. */
const external = z.strictObject({
  do: z.literal('external'),
  account,
  /** "pending" and "retrying" never end. */
  outcome: z.enum(SYNC_STATUSES).optional(),
  /** How often a question about the write is answered with "pending" first; 0 = it ends at once. */
  polls: z.number().int().min(0).optional(),
  /** Only a part reached the provider. */
  partial: z.boolean().optional(),
  times,
})

export const controlCommandSchema = z.discriminatedUnion('do', [
  rule,
  speech,
  sockets,
  external,
  /** What recordings and their captions hear from now on, wherever there is sound. */
  z.strictObject({ do: z.literal('hear'), account, text: z.string() }),
  /** A sync message, or the polish push (14) with `sessionId`, `status` and `polishedText`. */
  z.strictObject({ do: z.literal('push'), account, messageId: z.number(), data: json }),
  z.strictObject({
    do: z.literal('auth'),
    account,
    /** Every access token of the account is refused from now on. */
    revoke: z.literal(true).optional(),
    /** Sign-in asks for a captcha; its piece fits where the answer of `state` under "captchaLeft" says. */
    captcha: z.boolean().optional(),
    mainland: z.boolean().optional(),
  }),
  /** Answers the messaging channels' open QR codes as the user's chat app would. */
  z.strictObject({ do: z.literal('bind'), account, status: z.enum(['confirmed', 'expired', 'failed']) }),
  /** Invalidates every file URL issued so far, of all accounts. */
  z.strictObject({ do: z.literal('expireFiles'), account }),
  /** Reads, or writes, a part of the account's state, such as "storageLimit" or "user.name". */
  z.strictObject({
    do: z.literal('state'),
    account,
    get: z.string().optional(),
    set: z.strictObject({ path: z.string(), value: z.unknown() }).optional(),
    /** Adds so many generated records of each kind, such as `{ notes: 10_000 }`. */
    seed: z.record(z.string(), z.number().int().min(0)).optional(),
  }),
  /** The calls and socket messages since the entry numbered `since`. */
  z.strictObject({ do: z.literal('log'), account, since: z.number().optional() }),
  /** Does what is due by now for all accounts, as a server with a clock does by itself. */
  z.strictObject({ do: z.literal('tick'), account }),
  /** Drops the account's rules alone: with new data, its pages would read their lists again. */
  z.strictObject({ do: z.literal('mend'), account }),
  /** Drops the account's rules, log and data. */
  z.strictObject({ do: z.literal('reset'), account }),
])
export type ControlCommand = z.input<typeof controlCommandSchema>
export type ControlRule = z.output<typeof rule>
export type SpeechRule = z.output<typeof speech>
export type ExternalRule = z.output<typeof external>
export type SocketsCommand = z.output<typeof sockets>

/** An entry of the log: a call, or a socket message with the method "SOCKET" and a path such as "#280". */
export interface ControlLogEntry {
  readonly n: number
  readonly at: number
  readonly account: string | null
  readonly method: string
  readonly path: string
  readonly headers: Record<string, string>
  /** The request's JSON, a form's fields, or a socket message with the length instead of its audio. */
  readonly body: unknown
  /** 0 while the answer is pending, and for socket messages. */
  readonly status: number
  readonly files?: { readonly name: string; readonly sha256: string; readonly size: number }[]
}
