import { z } from 'zod'
import { VAULT_ERROR_CODES } from './storage/vault-result'

export const MAX_PCM_PORT_WRITE_BYTES = 1024 * 1024
export const MAX_TRANSCODE_READ_CHUNK_BYTES = 8 * 1024 * 1024
export const MAX_TRANSCODE_WRITE_CHUNK_BYTES = 16 * 1024 * 1024

const count = z.int().nonnegative()
const id = count
const buffer = z
  .union([z.instanceof(ArrayBuffer), z.instanceof(Uint8Array)])
  .transform((value) => (value instanceof ArrayBuffer ? new Uint8Array(value) : value))
const errorReply = z.object({ type: z.literal('error'), id, code: z.enum(VAULT_ERROR_CODES) })

/** A malformed request gets an error reply only if it has an id. */
export const portRequestIdSchema = z.object({ id })

/** Offsets and lengths count payload bytes, after the file's header. Replies come in request order. */
export const pcmPortRequestSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('write'), id, offset: count, buffer, truncateTo: count.optional() }),
  z.object({ type: z.literal('truncate'), id, logicalByteLength: count }),
  z.object({ type: z.literal('sync'), id }),
  z.object({ type: z.literal('size'), id }),
  z.object({ type: z.literal('close'), id }),
])

export const pcmPortReplySchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('ack'), id, size: count.optional() }),
  errorReply,
])

/** Replies to reads may come in any order. The port closes after "finalize" and "abort". */
export const transcodePortRequestSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('readPcm'), id, start: count, end: count }),
  z.object({ type: z.literal('writeOut'), id, offset: count, buffer }),
  z.object({ type: z.literal('finalize'), id, fastStartRelocate: z.boolean() }),
  z.object({ type: z.literal('abort'), id }),
])

export const transcodePortReplySchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('pcm'), id, buffer: z.instanceof(ArrayBuffer) }),
  z.object({ type: z.literal('ok'), id }),
  z.object({ type: z.literal('finalized'), id, byteLength: count, fastStartRelocated: z.boolean() }),
  errorReply,
])

export type PcmPortRequest = z.input<typeof pcmPortRequestSchema>
export type PcmPortReply = z.output<typeof pcmPortReplySchema>
export type TranscodePortRequest = z.input<typeof transcodePortRequestSchema>
export type TranscodePortReply = z.output<typeof transcodePortReplySchema>
