import { z } from 'zod'
import { platformChannels } from './channels'
import { InvalidArgumentsError, request } from './contract'

/** The longest address of a page inside the application. */
export const ROUTE_MAX_LENGTH = 2048

// An address parser drops tabs and line breaks, so that "/", TAB, "/host" would become another host's address.
// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what this refuses
const SAME_ORIGIN_PATH = /^\/(?![/\\])[^\u0000-\u001f\u007f]*$/

export const windowRouteSchema = z.string().min(1).max(ROUTE_MAX_LENGTH).regex(SAME_ORIGIN_PATH)

const side = z.int().min(1).max(10_000)

/** What a page may ask of a new window. */
export const windowOpenSpecSchema = z.strictObject({
  route: windowRouteSchema,
  title: z.string().max(256).optional(),
  size: z.strictObject({ width: side, height: side }).optional(),
  minSize: z.strictObject({ width: side.optional(), height: side.optional() }).optional(),
  showStrategy: z.enum(['ready-to-show', 'did-finish-load']).optional(),
  webviewTag: z.boolean().optional(),
})

export type WindowOpenSpec = z.infer<typeof windowOpenSpecSchema>

/** Returns the requested options without guest views, which no page gets, or throws with the failing fields. */
export function validateWindowOpenSpec(value: unknown): WindowOpenSpec {
  const result = windowOpenSpecSchema.safeParse(value)
  if (result.success) return { ...result.data, webviewTag: false }
  const fields = new Set(result.error.issues.map((issue) => issue.path.join('.') || '(root)'))
  throw new InvalidArgumentsError(`Invalid window open spec: ${[...fields].join(', ')}`)
}

export function validateWindowRoute(route: unknown): string {
  const result = windowRouteSchema.safeParse(route)
  if (result.success) return result.data
  throw new InvalidArgumentsError('Invalid window route: must be a same-origin SPA path')
}

export function parseWindowId(value: string | number): number {
  const id = Number(value)
  if (Number.isNaN(id)) throw new InvalidArgumentsError(`Invalid window ID: ${value}`)
  return id
}

const windowId = z.union([z.string(), z.number()])

// The functions above validate window options, route and id, and name what is wrong.
export const windowsRequests = {
  [platformChannels.windows.open]: request({ args: [z.custom<WindowOpenSpec>(() => true)], reply: z.string() }),
  [platformChannels.windows.close]: request({ args: [windowId], reply: z.void() }),
  [platformChannels.windows.focus]: request({ args: [windowId.optional()], reply: z.void() }),
  [platformChannels.windows.navigate]: request({ args: [windowId, z.custom<string>(() => true)], reply: z.void() }),
  [platformChannels.windows.list]: request({
    args: [],
    reply: z.array(z.object({ id: z.string(), title: z.string() })),
  }),
}
