export interface SseFrame {
  /** Empty when the frame names none. */
  readonly event: string
  readonly data: string
}

/** Null for a block without an event name and data, such as one of comments alone. */
function parseSseFrame(block: string): SseFrame | null {
  let event = ''
  const data: string[] = []
  for (const line of block.split('\n')) {
    const text = line.replace(/\r$/, '')
    if (text.startsWith('event:')) event = text.slice('event:'.length).trim()
    else if (text.startsWith('data:')) data.push(text.slice('data:'.length).replace(/^ /, ''))
  }
  return event === '' && data.length === 0 ? null : { event, data: data.join('\n') }
}

export interface SseStreamEnd<Result> {
  /** Undefined when the body ended before a frame gave one. */
  readonly result?: Result
  /** What the body held after its last complete frame. */
  readonly trailingText: string
}

/**
 * Hands each frame to `handle` as soon as it is complete, until one gives a result; the rest is not read then.
 * Text that the body leaves without its closing blank line counts as a last frame.
 */
export async function readSseStream<Result>(
  body: AsyncIterable<Uint8Array>,
  signal: AbortSignal,
  handle: (frame: SseFrame) => Result | undefined,
): Promise<SseStreamEnd<Result>> {
  const decoder = new TextDecoder()
  let buffer = ''

  function handleBlock(block: string): Result | undefined {
    const frame = parseSseFrame(block)
    return frame === null ? undefined : handle(frame)
  }

  for await (const bytes of body) {
    signal.throwIfAborted()
    buffer = (buffer + decoder.decode(bytes, { stream: true })).replaceAll('\r\n', '\n')
    for (let end = buffer.indexOf('\n\n'); end !== -1; end = buffer.indexOf('\n\n')) {
      const result = handleBlock(buffer.slice(0, end))
      buffer = buffer.slice(end + 2)
      if (result !== undefined) return { result, trailingText: '' }
    }
  }
  const trailingText = buffer + decoder.decode()
  return { result: handleBlock(trailingText), trailingText }
}
