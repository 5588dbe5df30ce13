export interface ByteSource {
  readonly size: number
  /** Returns fewer bytes near the end. */
  read(offset: number, length: number): Promise<Uint8Array>
}

export function readAscii(bytes: Uint8Array, offset: number, length = 4): string {
  return String.fromCharCode(...bytes.subarray(offset, offset + length))
}
