import { rm } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { API_CODE } from '#shared/backend-api/codes'
import type { ControlEffect } from '#shared/backend-api/control'
import { normalizeAppLocale } from '#shared/identity/locale-names'
import { parseRecords } from '../account/account-data'
import type { Account, AccountStore } from '../account/account-store'
import type { CallLog } from '../control/call-log'
import type { Rules } from '../control/rules'
import { withoutServices } from '../outside-services/without-services'
import { isDiskFull } from '../store/database'
import { createBreakPoint } from './break-point'
import type { CallRoutes, Route } from './call-routes'
import { type EventStream, openEventStream } from './event-stream'
import { STRANGER_LIMITS } from './guard'
import { type ReceivedFile, readForm, readText } from './read-body'
import { ApiRefusal, HttpRefusal } from './refusals'
import { sendJson } from './send-json'

interface CallServerOptions {
  readonly routes: CallRoutes
  readonly store: AccountStore
  readonly rules: Rules
  readonly log: CallLog
  readonly maxFileBytes: number
  readonly isClosed: boolean
  hasSampleWorld(account: string): boolean
}

interface Exchange {
  readonly request: IncomingMessage
  readonly response: ServerResponse
  readonly url: URL
  /** Relative to the API's base URL. */
  readonly path: string
}

interface Payload {
  readonly text: string
  readonly body: unknown
  readonly form: unknown
  readonly file: ReceivedFile | null
}

const MAX_JSON_BYTES = 32 * 1024 ** 2
const NO_QUERY = z.strictObject({})
const NO_PAYLOAD: Payload = { text: '', body: undefined, form: undefined, file: null }

/** Runs one call from its request to its answer: token, schemas, handler, envelope. */
export function createCallServer({
  routes,
  store,
  rules,
  log,
  maxFileBytes,
  isClosed,
  hasSampleWorld,
}: CallServerOptions) {
  return async function serveCall({ request, response, url, path }: Exchange): Promise<void> {
    const method = request.method ?? 'GET'
    const token = headerOf(request, 'x-access-token')
    const account = store.accountOf(token)
    const language = headerOf(request, 'x-language')
    const locale = normalizeAppLocale(language)
    // An address that a page loads by itself names none.
    if (account !== null && language !== '') account.locale = locale
    const entry = log.begin({ account: account?.name ?? null, method, path, headers: plainHeaders(request) })
    const gone = new AbortController()
    response.once('finish', () => {
      entry.status = response.statusCode
    })
    response.once('close', () => gone.abort(new Error('The client is gone')))
    if (isClosed && account === null) {
      const limit = setTimeout(() => response.destroy(), STRANGER_LIMITS.ms)
      response.once('close', () => clearTimeout(limit))
    }

    let effect = rules.take({ account: entry.account, method, path })
    let file: ReceivedFile | null = null
    try {
      const found = routes.find(method, path)
      if (found === null) throw new HttpRefusal(404, `No such call: ${method} ${path}`)
      const { params } = found
      if (account === null && !found.route.call.isOpen) throw unauthorized()
      const hasServices = account === null || hasSampleWorld(account.name)
      const route = hasServices ? found.route : withoutServices(found.route)
      if (effect?.answerEarly) throw new HttpRefusal(413)

      const payload = await readPayload(route, request, effect, account, gone.signal)
      file = payload.file
      entry.body = payload.form ?? payload.body ?? null
      if (file !== null) entry.files = [{ name: file.name, sha256: file.sha256, size: file.size }]
      effect ??= rules.take({ account: entry.account, method, path, body: payload.text })

      if (effect?.delayMs !== undefined) await sleep(effect.delayMs, undefined, { ref: false })
      if (effect?.drop === 'before') {
        response.destroy()
        return
      }
      if (effect !== undefined && replacesAnswer(effect)) {
        await sendJson(response, effect, effect.status ?? 200, effect.raw ?? JSON.stringify(orderedBody(effect)))
        return
      }
      const checked = {
        account:
          effect?.pretend && account !== null
            ? { ...account, data: parseRecords(JSON.stringify(account.data)) }
            : account,
        token,
        headers: request.headers,
        locale,
        params,
        query: check('query', route.call.query ?? NO_QUERY, Object.fromEntries(url.searchParams)),
        body: check('body', route.call.body, payload.body),
        form: check('form', route.call.form, payload.form),
        file,
        signal: gone.signal,
      }
      if (route.stream !== undefined) await runStream(route, checked, response, effect)
      else await runAnswer(route, checked, response, effect)
    } catch (error) {
      if (!response.destroyed) await refuse(response, error, effect)
    } finally {
      if (file !== null) await rm(file.path, { force: true })
    }
  }

  async function readPayload(
    { call }: Route,
    request: IncomingMessage,
    effect: ControlEffect | undefined,
    account: Account | null,
    signal: AbortSignal,
  ): Promise<Payload> {
    if (call.body === undefined && call.form === undefined) return NO_PAYLOAD
    const { cutRequestAt: cutAt, stallRequestAt: stallAt } = effect ?? {}
    const isBroken = cutAt !== undefined || stallAt !== undefined
    const content = isBroken
      ? request.pipe(createBreakPoint({ cutAt, stallAt, cut: () => request.destroy() }))
      : request
    if (call.form !== undefined) {
      const folder = store.fileFolderOf(account?.name ?? '')
      const { fields, file } = await readForm(content, { headers: request.headers, folder, maxFileBytes, signal })
      if (file === null) throw new HttpRefusal(400, 'file: missing')
      return { text: JSON.stringify(fields), body: undefined, form: fields, file }
    }
    const maxBytes = isClosed && account === null ? STRANGER_LIMITS.bytes : MAX_JSON_BYTES
    const text = await readText(content, maxBytes, signal)
    return { ...NO_PAYLOAD, text, body: parseJson(text) }
  }

  async function runAnswer(
    { call, answer, isRead }: Route,
    request: object,
    response: ServerResponse,
    effect: ControlEffect | undefined,
  ): Promise<void> {
    const change = isRead ? null : store.beginChange()
    let reply: unknown
    try {
      reply = await answer?.(request as never)
    } finally {
      // It is on the disk before its client hears of it.
      change?.commit()
    }
    if (effect?.drop === 'after') {
      response.destroy()
      return
    }
    const data = 'reply' in call ? checkReply(call.reply, reply) : undefined
    // A test may want an answer that no schema allows.
    const patched = effect?.patch === undefined ? data : { ...(data as object), ...effect.patch }
    await sendJson(response, effect, 200, JSON.stringify({ code: 0, data: patched }))
  }

  async function runStream(
    { stream }: Route,
    request: object,
    response: ServerResponse,
    effect: ControlEffect | undefined,
  ): Promise<void> {
    const change = store.beginChange()
    function open(): EventStream {
      change.commit()
      return openEventStream(response, effect?.stream)
    }
    const scripted = effect?.stream?.events
    if (scripted === undefined) {
      try {
        await stream?.(request as never, open as () => never)
      } finally {
        change.commit()
        store.save()
      }
      if (effect?.drop === 'after') response.destroy()
      return
    }
    const events = open()
    for (const { event, data } of scripted) events.send(event, data)
    events.end()
  }
}

function unauthorized(): HttpRefusal {
  return new HttpRefusal(401, 'The access token is missing, unknown or revoked', { code: API_CODE.unauthorized })
}

function replacesAnswer({ status, code, body, raw }: ControlEffect): boolean {
  return status !== undefined || code !== undefined || body !== undefined || raw !== undefined
}

function orderedBody({ status = 0, code = status, desc, body }: ControlEffect): unknown {
  return body === undefined ? { code, desc } : body
}

async function refuse(response: ServerResponse, error: unknown, effect: ControlEffect | undefined): Promise<void> {
  if (response.headersSent) {
    console.error(error)
    response.destroy()
    return
  }
  if (isDiskFull(error)) {
    await refuse(response, new ApiRefusal(API_CODE.diskFull), effect)
  } else if (error instanceof ApiRefusal) {
    const { code, message, data } = error
    await sendJson(response, effect, 200, JSON.stringify({ code, desc: message || undefined, data }))
  } else if (error instanceof HttpRefusal) {
    const { status, message, details } = error
    await sendJson(response, effect, status, JSON.stringify({ code: status, desc: message || undefined, ...details }))
  } else {
    console.error(error)
    await sendJson(response, effect, 500, JSON.stringify({ code: 500, desc: String(error) }))
  }
}

function parseJson(text: string): unknown {
  if (text === '') return undefined
  try {
    return JSON.parse(text)
  } catch {
    throw new HttpRefusal(400, 'The body is no JSON')
  }
}

function check(part: string, schema: z.ZodType | undefined, value: unknown): unknown {
  if (schema === undefined) return undefined
  const result = schema.safeParse(value)
  if (!result.success) throw new HttpRefusal(400, describeIssue(part, result.error))
  return result.data
}

/** Only fields in the schema are sent; a reply that does not match it is a backend bug. */
function checkReply(schema: z.ZodType, value: unknown): unknown {
  const result = schema.safeParse(value)
  if (!result.success) throw new Error(describeIssue('data', result.error))
  return result.data
}

/** Names each invalid field; for a union, those of the closest member. */
export function describeIssue(part: string, { issues }: Pick<z.ZodError, 'issues'>): string {
  return issues
    .map((issue) => {
      const field = [part, ...issue.path].join('.')
      const [closest] = issue.code === 'invalid_union' ? issue.errors.toSorted((a, b) => a.length - b.length) : []
      return closest === undefined ? `${field}: ${issue.message}` : describeIssue(field, { issues: closest })
    })
    .join('; ')
}

function headerOf(request: IncomingMessage, name: string): string {
  const value = request.headers[name]
  return typeof value === 'string' ? value : ''
}

function plainHeaders({ headers }: IncomingMessage): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, String(value)]))
}
