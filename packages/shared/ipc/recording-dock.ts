import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

const channels = platformChannels.recordingDock
const recordingSessionId = z.string().regex(/^[\w-]{1,128}$/)
const delta = z.number().min(-10_000).max(10_000)

const snapshotSchema = z.object({
  recordingSessionId,
  phase: z.enum(['recording', 'paused']),
  canMark: z.boolean(),
  attention: z.enum(['no-signal', 'unavailable']).nullable(),
  rms: z.number().min(0).max(1),
})

const commandSchema = z.discriminatedUnion('type', [
  z.object({ recordingSessionId, type: z.enum(['restore', 'mark']) }),
  z.object({ recordingSessionId, type: z.literal('dismissed') }),
  z.object({ recordingSessionId, type: z.literal('pointer'), interactive: z.boolean() }),
  z.object({ recordingSessionId, type: z.literal('move'), deltaX: delta, deltaY: delta }),
])

export type RecordingDockSnapshot = Readonly<z.output<typeof snapshotSchema>>
export type RecordingDockCommand = Readonly<z.output<typeof commandSchema>>
/** The commands that the main window's page carries out. */
export type RecordingDockOwnerCommand = Extract<RecordingDockCommand, { type: 'restore' | 'mark' }>

export const DOCK_REFUSAL = {
  success: false,
  error: { code: 'recording-dock-unavailable', message: 'recording-dock-unavailable', retryable: false },
} as const

const refusal = z.object({
  success: z.literal(false),
  error: z.object({ code: z.string(), message: z.string(), retryable: z.boolean() }),
})
const outcome = z.union([z.object({ success: z.literal(true) }), refusal])

/** A refusal is an ordinary reply here, so these do not go through the envelope that logs failures. */
export const recordingDockRequests = {
  /** The second argument says whether the main window shows the recording page. */
  [channels.update]: request({ args: [snapshotSchema.nullable(), z.boolean()], reply: outcome }),
  [channels.getState]: request({
    args: [],
    reply: z.union([z.object({ success: z.literal(true), data: snapshotSchema.nullable() }), refusal]),
  }),
  [channels.command]: request({ args: [commandSchema], reply: outcome }),
}

export interface RecordingDockPushes {
  [channels.stateChanged]: RecordingDockSnapshot | null
  [channels.ownerCommand]: RecordingDockOwnerCommand
}
