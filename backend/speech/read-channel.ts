/** One channel of interleaved 16-bit samples. */
export function readChannel(interleaved: Uint8Array, channel: number, channels: number): Uint8Array {
  if (channels === 1) return interleaved
  const view = new DataView(interleaved.buffer, interleaved.byteOffset, interleaved.byteLength)
  const samples = new Int16Array(Math.floor(interleaved.byteLength / (2 * channels)))
  for (let at = 0; at < samples.length; at += 1) samples[at] = view.getInt16(2 * (at * channels + channel), true)
  return new Uint8Array(samples.buffer)
}
