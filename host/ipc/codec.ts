// Encodes messages between core, page and worker with the fidelity of structured cloning: JSON with tags for other
// types, followed by the bytes of all buffers. Layout: the JSON's length (4 bytes, little endian), the JSON, the
// buffers.

type Packed = string | number | boolean | null | Packed[] | { [key: string]: Packed }

/** Tags a value that JSON cannot represent: `{ "$": kind, "v": packed content }`. */
const KIND = '$'

/**
 * The keys are the string tags that kindOf reads from views, so the kind written by pack finds its
 * constructor again in unpack. A Node Buffer has the tag Uint8Array and arrives as a plain
 * Uint8Array.
 */
const BINARY_KINDS: Record<string, new (buffer: ArrayBuffer) => ArrayBufferView> = {
  Int8Array,
  Uint8Array,
  Uint8ClampedArray,
  Int16Array,
  Uint16Array,
  Int32Array,
  Uint32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
  DataView,
}

/** Text that is longer travels as bytes. To escape it would take a page many milliseconds. */
const MAX_INLINE_TEXT = 10_000

const textEncoder = new TextEncoder()
/**
 * Without ignoreBOM, a long text that starts with U+FEFF would lose that character.
 */
const textDecoder = new TextDecoder('utf-8', { ignoreBOM: true })

export function encode(value: unknown): Uint8Array<ArrayBuffer> {
  const buffers: Uint8Array[] = []
  const text = textEncoder.encode(JSON.stringify(pack(value, buffers)))
  // The size can be summed only after pack has filled the list. With 20 bytes of JSON and buffers
  // of 3 and 5 bytes, the message has 4 + 20 + 8 = 32 bytes.
  const message = new Uint8Array(buffers.reduce((size, buffer) => size + buffer.byteLength, 4 + text.byteLength))
  new DataView(message.buffer).setUint32(0, text.byteLength, true)
  let offset = 4
  for (const part of [text, ...buffers]) {
    message.set(part, offset)
    offset += part.byteLength
  }
  return message
}

export function decode(message: Uint8Array): unknown {
  // The message may be a view into a larger buffer, so positions in that buffer count from
  // byteOffset.
  const textLength = new DataView(message.buffer, message.byteOffset).getUint32(0, true)
  let offset = 4 + textLength
  // Buffers carry no position of their own: each call takes the next bytes, so unpack must ask in
  // the order in which pack pushed.
  const takeBuffer = (size: number): ArrayBuffer => {
    const start = message.byteOffset + offset
    offset += size
    // The copy starts at offset 0 of its own buffer. A Float64Array placed directly on the message
    // would throw wherever its start isn't a multiple of 8.
    return message.buffer.slice(start, start + size) as ArrayBuffer
  }
  // Here offset still marks the end of the JSON, since the arguments are evaluated before unpack
  // takes the first buffer.
  return unpack(JSON.parse(textDecoder.decode(message.subarray(4, offset))), takeBuffer)
}

function pack(value: unknown, buffers: Uint8Array[]): Packed {
  // Content is packed in turn, so a Map may hold further Maps, buffers or undefined.
  const mark = (kind: string, content: unknown): Packed => ({ [KIND]: kind, v: pack(content, buffers) })
  // UTF-8 would replace a lone surrogate with U+FFFD. Such text stays in the JSON, which escapes
  // it.
  if (typeof value === 'string' && value.length > MAX_INLINE_TEXT && value.isWellFormed()) {
    const text = encodeLongText(value)
    buffers.push(text)
    return mark('text', text.byteLength)
  }
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return value
  if (typeof value === 'number') {
    // JSON writes -0 as 0, and NaN and the infinities as null, so these travel as strings.
    if (Object.is(value, -0)) return mark('number', '-0')
    return Number.isFinite(value) ? value : mark('number', String(value))
  }
  // JSON would drop an undefined property and turn an undefined array item into null.
  if (value === undefined) return { [KIND]: 'undefined' }
  if (typeof value === 'bigint') return mark('bigint', String(value))
  if (typeof value !== 'object') throw notCloneable()
  if (Array.isArray(value)) return value.map((item) => pack(item, buffers))
  if (ArrayBuffer.isView(value)) {
    // Covers just the view's window, not its whole buffer, and copies nothing until encode
    // assembles the message. The size is in bytes: a Float64Array of 2 items is marked with 16.
    buffers.push(new Uint8Array(value.buffer, value.byteOffset, value.byteLength))
    return mark(kindOf(value), value.byteLength)
  }
  switch (kindOf(value)) {
    // Instances of most classes have this tag too. They arrive as plain objects with their own
    // enumerable properties, without their prototype.
    case 'Object':
      return packObject(value, buffers)
    case 'ArrayBuffer':
      buffers.push(new Uint8Array(value as ArrayBuffer))
      return mark('ArrayBuffer', (value as ArrayBuffer).byteLength)
    case 'Date':
      // An invalid date yields NaN, which mark packs as a tagged number, so it is restored as an
      // invalid date.
      return mark('Date', Number(value))
    case 'Map':
      return mark('Map', [...(value as Map<unknown, unknown>)])
    case 'Set':
      return mark('Set', [...(value as Set<unknown>)])
    case 'RegExp':
      return mark('RegExp', [(value as RegExp).source, (value as RegExp).flags])
    case 'Error': {
      const { name, message, stack } = value as Error
      // A TypeError has the tag Error as well. It comes back as an Error whose name is TypeError;
      // other properties, such as cause, are not carried.
      return mark('Error', [name, message, stack])
    }
    default:
      throw notCloneable()
  }
}

/** Into a buffer of the largest possible size, which takes half as long as to let it grow. */
function encodeLongText(text: string): Uint8Array {
  // A UTF-16 unit needs at most 3 bytes in UTF-8, and a surrogate pair 4 for its two units, so the
  // text always fits.
  const bytes = new Uint8Array(3 * text.length)
  return bytes.subarray(0, textEncoder.encodeInto(text, bytes).written)
}

function packObject(value: object, buffers: Uint8Array[]): Packed {
  const entries = Object.entries(value).map(([key, item]) => [key, pack(item, buffers)] as const)
  const packed = Object.fromEntries(entries)
  // An object with a "$" key of its own would pass for a tagged value. { $: 1 } is therefore sent
  // as { $: 'Object', v: { $: 1 } }, and unpack reads v without looking for a tag.
  return KIND in packed ? { [KIND]: 'Object', v: packed } : packed
}

/** `instanceof` fails for values from another realm (a frame, a test's sandbox), but their string tag works. */
function kindOf(value: object): string {
  return Object.prototype.toString.call(value).slice('[object '.length, -1)
}

function notCloneable(): Error {
  return new Error('An object could not be cloned.')
}

function unpack(packed: Packed, takeBuffer: (size: number) => ArrayBuffer): unknown {
  if (packed === null || typeof packed !== 'object') return packed
  const unpackItem = (item: Packed): unknown => unpack(item, takeBuffer)
  if (Array.isArray(packed)) return packed.map(unpackItem)
  const kind = packed[KIND]
  if (kind === undefined) return unpackObject(packed, unpackItem)
  if (kind === 'Object') return unpackObject(packed.v as { [key: string]: Packed }, unpackItem)
  if (kind === 'undefined') return undefined
  // For binary kinds and long text this is the byte count to take.
  const content = unpackItem(packed.v as Packed) as never
  if (kind === 'ArrayBuffer') return takeBuffer(content)
  if (kind === 'text') return textDecoder.decode(takeBuffer(content))
  const Binary = BINARY_KINDS[String(kind)]
  if (Binary !== undefined) return new Binary(takeBuffer(content))
  const restore = RESTORE[String(kind)]
  if (restore === undefined) throw new Error(`Unknown kind of value: ${kind}`)
  return restore(content)
}

/** Restores a tagged value from its packed content. */
const RESTORE: Record<string, (content: never) => unknown> = {
  number: (text: string) => Number(text),
  bigint: (text: string) => BigInt(text),
  Date: (time: number) => new Date(time),
  Map: (entries: [unknown, unknown][]) => new Map(entries),
  Set: (items: unknown[]) => new Set(items),
  RegExp: ([source, flags]: [string, string]) => new RegExp(source, flags),
  // Assigning the stack replaces the one just created here with the sender's.
  Error: ([name, message, stack]: [string, string, string]) => Object.assign(new Error(message), { name, stack }),
}

function unpackObject(packed: { [key: string]: Packed }, unpackItem: (item: Packed) => unknown): object {
  return Object.fromEntries(Object.entries(packed).map(([key, item]) => [key, unpackItem(item)]))
}
