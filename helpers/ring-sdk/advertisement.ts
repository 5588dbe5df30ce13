// A ring's manufacturer data: the protocol version (1 byte), the customer id (4) and, optionally, the MAC address (6).
const STATUS_BYTES = 5
const MAC_BYTES = 6

export interface RingAdvStatus {
  readonly protocolVersion: number
  readonly customerId: number
}

export function encodeRingAdvertisement(status: RingAdvStatus, macAddress: string | null): Buffer {
  const head = Buffer.alloc(STATUS_BYTES)
  head.writeUInt8(status.protocolVersion)
  // The customer id follows the version byte at offset 1, big-endian: version 2 with id 258 gives
  // 02 00 00 01 02.
  head.writeUInt32BE(status.customerId, 1)
  // A null address adds no bytes, so the result has 5 bytes; six colon-separated pairs bring it to
  // 11.
  return Buffer.concat([head, Buffer.from(macAddress?.replaceAll(':', '') ?? '', 'hex')])
}

export function parseRingAdvStatus(data: Uint8Array | undefined): RingAdvStatus | undefined {
  if (data === undefined || data.length < STATUS_BYTES) return undefined
  const bytes = Buffer.from(data)
  return { protocolVersion: bytes.readUInt8(), customerId: bytes.readUInt32BE(1) }
}

export function parseRingAdvMac(data: Uint8Array | undefined): string | undefined {
  // The length must be exactly 11. Data without an address gives undefined here, although
  // `parseRingAdvStatus` still reads its first five bytes.
  if (data?.length !== STATUS_BYTES + MAC_BYTES) return undefined
  const pairs = Array.from(data.subarray(STATUS_BYTES), (byte) => byte.toString(16).padStart(2, '0'))
  return pairs.join(':').toUpperCase()
}
