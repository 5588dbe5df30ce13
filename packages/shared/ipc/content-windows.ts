import { z } from 'zod'
import { platformChannels } from './channels'
import { message, refusing, request } from './contract'
import { windowRouteSchema } from './windows'

const channels = platformChannels.contentWindows

const MAX_INPUT_REGIONS = 32

export const targetSchema = z.strictObject({
  kind: z.enum(['note', 'chat']),
  id: z
    .string()
    .max(256)
    .regex(/^[^\s/\\?#]+$/),
})

export const clientIdSchema = z.string().regex(/^[\w-]{1,256}$/)

/** In CSS pixels of the page's viewport. */
export const pointSchema = z.strictObject({ x: z.number(), y: z.number() })

const side = z.number().positive().max(20_000)
export const boundsSchema = pointSchema.extend({ width: side, height: side })

const inputRoute = z.string().startsWith('/').max(4096)
export const inputSchema = z.strictObject({
  target: targetSchema,
  sourceRoute: inputRoute,
  destinationRoute: inputRoute,
  bounds: boundsSchema,
  point: pointSchema,
})

export const changeSchema = z.strictObject({ target: targetSchema, type: z.enum(['updated', 'deleted']) })

/** A note or a chat that can have a window of its own. */
export type ContentWindowTarget = Readonly<z.infer<typeof targetSchema>>

/** A press on a card that a double click would detach. */
export type ContentWindowInput = z.infer<typeof inputSchema>

export type ContentWindowChange = z.infer<typeof changeSchema>

export interface ContentWindowLocation {
  readonly target: ContentWindowTarget
  readonly windowId: string
}

export interface ContentWindowSnapshot {
  readonly windowId: string
  /** Null in every window that is not a content window. */
  readonly target: ContentWindowTarget | null
  readonly locations: readonly ContentWindowLocation[]
}

export interface ContentLeaveRequest {
  /** The same in all messages of one leave. */
  readonly operationId: string
  readonly requestId: string
  /** Save or ask the user; let the content go; or return to normal because the leave has ended. */
  readonly action: 'prepare' | 'release' | 'resume'
  /** Present when only this content moves to its own window, absent when the whole document goes. */
  readonly target?: ContentWindowTarget
  readonly intent?: 'quit'
}

const INVALID_CHANGE = 'Invalid content change'
const INVALID_REPLY = 'Invalid handoff reply'

export const contentWindowRequests = {
  /** Replies with the window's id, or null when a page refused to let the content go. */
  [channels.open]: request({
    args: [refusing(targetSchema, 'Invalid content window target'), clientIdSchema],
    reply: z.string().nullable(),
  }),
  /** Shows a route in the main window. */
  [channels.navigate]: request({
    args: [refusing(windowRouteSchema, 'Invalid window route: must be a same-origin SPA path')],
    reply: z.void(),
  }),
  [channels.ready]: request({ args: [], reply: z.void() }),
  [channels.reply]: request({ args: [z.string(INVALID_REPLY), z.boolean(INVALID_REPLY)], reply: z.void() }),
  /** Takes the access token under which the change was made; a change under an older token is dropped. */
  [channels.notifyChange]: request({
    args: [refusing(changeSchema, INVALID_CHANGE), z.string(INVALID_CHANGE).min(1, INVALID_CHANGE)],
    reply: z.void(),
  }),
}

export const contentWindowMessages = {
  /** The request id, and whether anybody in the page will answer. */
  [channels.received]: message([z.string(), z.boolean()]),
  [channels.inputRegions]: message([z.array(boundsSchema).max(MAX_INPUT_REGIONS)]),
  [channels.resolveInput]: message([pointSchema, inputSchema.nullable()]),
}

export interface ContentWindowPushes {
  [platformChannels.contentWindows.changed]: readonly ContentWindowLocation[]
  [platformChannels.contentWindows.request]: ContentLeaveRequest
  [platformChannels.contentWindows.contentChanged]: ContentWindowChange
  [platformChannels.contentWindows.inputOpen]: ContentWindowTarget
}

/** The page's side of the double click that detaches a card. */
export interface ContentWindowInputBridge {
  regions(lists: readonly ContentWindowInput['bounds'][]): void
  resolve(point: ContentWindowInput['point'], input: ContentWindowInput | null): void
  onOpen(listener: (target: ContentWindowTarget) => void): () => void
}

export interface ContentWindowReads {
  [platformChannels.contentWindows.getSync]: ContentWindowSnapshot
}
