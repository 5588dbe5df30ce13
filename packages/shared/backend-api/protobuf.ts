import { BinaryReader, BinaryWriter, WireType } from '@bufbuild/protobuf/wire'

interface FieldValues {
  string: string
  bytes: Uint8Array
  bool: boolean
  int32: number
  int64: number
}

interface Field {
  readonly number: number
  readonly type: keyof FieldValues
  readonly isRequired: boolean
}
type Fields = Record<string, Field>
type NamesOf<F extends Fields, IsRequired extends boolean> = {
  [Name in keyof F]: F[Name]['isRequired'] extends IsRequired ? Name : never
}[keyof F]

/** A message as a plain record; fields that were not sent are absent. */
type MessageRecord<F extends Fields> = {
  [Name in NamesOf<F, true>]: FieldValues[F[Name]['type']]
} & {
  [Name in NamesOf<F, false>]?: FieldValues[F[Name]['type']] | undefined
}

export interface ProtobufMessage<F extends Fields> {
  encode(record: MessageRecord<F>): Uint8Array<ArrayBuffer>
  /** Throws on malformed bytes and on a missing required field. */
  decode(bytes: Uint8Array): MessageRecord<F>
}

export type RecordOf<Message> = Message extends ProtobufMessage<infer F> ? MessageRecord<F> : never

export function required<const Type extends keyof FieldValues>(number: number, type: Type) {
  return { number, type, isRequired: true } as const
}

export function optional<const Type extends keyof FieldValues>(number: number, type: Type) {
  return { number, type, isRequired: false } as const
}

/**
 * A proto2 message in the standard binary form, declared by its fields in ascending order of their numbers.
 * 64-bit integers are ordinary numbers: the backend sends none above 2^53.
 */
export function defineProtobufMessage<const F extends Fields>(name: string, fields: F): ProtobufMessage<F> {
  const entries = Object.entries(fields)
  const byNumber = new Map(entries.map(([key, field]) => [field.number, { key, ...field }]))

  function missingField(record: Record<string, unknown>): string | undefined {
    return entries.find(([key, field]) => field.isRequired && record[key] === undefined)?.[0]
  }

  function encode(record: Record<string, unknown>): Uint8Array<ArrayBuffer> {
    const missing = missingField(record)
    if (missing !== undefined) throw new Error(`${name}.${missing} is required`)
    const writer = new BinaryWriter()
    for (const [key, field] of entries) {
      const value = record[key]
      if (value === undefined) continue
      writer.tag(field.number, wireTypeOf(field))
      // The record's type ties each value to the type of its field.
      writer[field.type](value as never)
    }
    return writer.finish()
  }

  function decode(bytes: Uint8Array): Record<string, unknown> {
    const reader = new BinaryReader(bytes)
    const record: Record<string, unknown> = {}
    while (reader.pos < reader.len) {
      const [number, wireType] = reader.tag()
      const field = byNumber.get(number)
      if (field === undefined || wireType !== wireTypeOf(field)) reader.skip(wireType, number)
      else record[field.key] = readValue(reader, field.type)
    }
    const missing = missingField(record)
    if (missing !== undefined) throw new Error(`${name}.${missing} is missing`)
    return record
  }

  return { encode, decode: decode as ProtobufMessage<F>['decode'] }
}

function wireTypeOf({ type }: Field): WireType {
  return type === 'string' || type === 'bytes' ? WireType.LengthDelimited : WireType.Varint
}

function readValue(reader: BinaryReader, type: keyof FieldValues): FieldValues[keyof FieldValues] {
  if (type === 'int64') return Number(reader.int64())
  // The reader gives a view into the frame, whose memory others may use again.
  if (type === 'bytes') return reader.bytes().slice()
  return reader[type]()
}
