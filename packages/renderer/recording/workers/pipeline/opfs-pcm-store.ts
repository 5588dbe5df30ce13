/*
 * Keeps a recording's frames in one file of the browser's private file system, through a
 * synchronous access handle. Opening settles once where the payload starts, and each frame then
 * lies at that offset plus its number times the frame size. The frame count is derived from the
 * file's size and not from a counter, so it follows every write and truncation by itself.
 */
import { classifyOpfsError } from '#renderer/foundation/recording-storage/opfs-errors'
import { createRecordingDirectory, PCM_FILE } from '#renderer/foundation/recording-storage/opfs-layout'
import { readUpTo, type SyncAccessHandle, writeAll } from '#renderer/foundation/recording-storage/sync-access'
import { isCount, matchesAscii } from '#shared/recording-domain/storage/bytes'
import { frameBytes, sampleGridBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { decodePcmHeader, PCM_HEADER_BYTES, PCM_START_MAGIC } from '#shared/recording-domain/storage/pcm-header'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import type { FrameStore } from './framing-engine'
import type { OpenPipelineMessage } from './pipeline-messages'

type OpenRequest = Pick<OpenPipelineMessage, 'sessionId' | 'channels'> & { readonly requireHeader?: boolean }

/** Earlier versions wrote files without a header. */
function resolvePcmPayloadOffset(
  handle: SyncAccessHandle,
  { sessionId, channels, requireHeader }: OpenRequest,
): number {
  const head = readUpTo(handle, PCM_HEADER_BYTES, 0)
  // Without requireHeader, a file that lacks the magic is taken as bare payload from byte 0. With
  // it, the same file goes on to the decoder.
  if (!requireHeader && !matchesAscii(head, 0, PCM_START_MAGIC)) return 0
  const decoded = decodePcmHeader(head, sessionId)
  if (!decoded.ok) throw new VaultError('corrupted', `Invalid 4KB PCM header: ${decoded.reason}`)
  // Frame size depends on the channel count, so a mismatch would put frames at wrong positions.
  if (decoded.header.channels !== channels) throw new VaultError('invalid-key', 'PCM header channel count mismatch')
  return PCM_HEADER_BYTES
}

/** Says with a code what went wrong, so that the page can tell a full disk from a broken one. */
function withCode<Value>(operation: () => Value): Value {
  try {
    return operation()
  } catch (cause) {
    // The argument checks in writeFrame run inside this too, so they also come out as a
    // VaultError.
    throw new VaultError(classifyOpfsError(cause), cause instanceof Error ? cause.message : undefined)
  }
}

/** Writes each frame to the browser's file store as it comes. No other tab can open the file meanwhile. */
export async function openOpfsPcmStore(request: OpenRequest): Promise<FrameStore> {
  const frameSize = frameBytes(request.channels)
  const sampleSize = sampleGridBytes(request.channels)
  const directory = await createRecordingDirectory(request.sessionId)
  const handle = await (await directory.getFileHandle(PCM_FILE, { create: true })).createSyncAccessHandle()
  let offset = 0
  try {
    offset = resolvePcmPayloadOffset(handle, request)
  } catch (cause) {
    // The handle is exclusive: left open, it would block the next attempt to open the file.
    handle.close()
    throw cause
  }
  // A short last frame counts: with frames of 12,800 bytes, a payload of 13,200 gives 2. A file
  // shorter than the offset gives 0.
  const persistedFrameCount = () => Math.ceil(Math.max(0, handle.getSize() - offset) / frameSize)

  return {
    persistedFrameCount,
    writeFrame: (seq, bytes, validLength) =>
      withCode(() => {
        if (bytes.length > frameSize) throw new Error(`PCM frame exceeds ${frameSize} bytes`)
        if (validLength === undefined && bytes.length !== frameSize)
          throw new Error(`PCM frame must be ${frameSize} bytes`)
        const length = validLength ?? bytes.length
        // readFrame returns null for a length off this sample grid, so such a tail could not be
        // resumed.
        if (!isCount(seq) || length <= 0 || length > bytes.length || length % sampleSize !== 0) {
          throw new Error('PCM frame has an invalid sample boundary')
        }
        const position = offset + seq * frameSize
        writeAll(handle, bytes.subarray(0, length), position)
        // A short frame has to end the file, because the tail's size is known only from the file's
        // length. Old bytes behind it would count as audio.
        if (length < frameSize) handle.truncate(position + length)
        return persistedFrameCount()
      }),
    truncateFrames(count) {
      if (!isCount(count) || count > persistedFrameCount()) throw new Error('Cannot extend confirmed PCM')
      // Truncating an access handle beyond its end would add zeros. With 13,200 bytes of payload,
      // a count of 2 asks for 25,600, and the minimum keeps the 13,200.
      withCode(() => handle.truncate(Math.min(handle.getSize(), offset + count * frameSize)))
    },
    readFrame(seq) {
      const frame = withCode(() => readUpTo(handle, frameSize, offset + seq * frameSize))
      // A short frame at the end of the file is returned as it is. Null makes a resume fail if it
      // needs this tail.
      return frame.length === 0 || frame.length % sampleSize !== 0 ? null : frame
    },
    flush: async () => withCode(() => handle.flush()),
    close: async () => handle.close(),
  }
}
