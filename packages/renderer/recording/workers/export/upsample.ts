/**
 * Triples the sample rate by linear interpolation and returns a view of `output`.
 * `nextFrame` is the frame after the input; without one the last sample is held.
 */
export function upsamplePcm3x(
  input: Int16Array,
  channels: number,
  nextFrame: Int16Array | null,
  output: Int16Array<ArrayBuffer>,
): Int16Array<ArrayBuffer> {
  const needed = 3 * input.length
  if (output.length < needed) {
    throw new RangeError(`upsample output buffer too small: need ${needed}, got ${output.length}`)
  }
  if (input.length % channels !== 0) throw new Error('incomplete PCM frame')
  for (let index = 0; index < input.length; index += 1) {
    const channel = index % channels
    const sample = input[index] ?? 0
    const step = ((input[index + channels] ?? nextFrame?.[channel] ?? sample) - sample) / 3
    const at = 3 * (index - channel) + channel
    output[at] = sample
    output[at + channels] = sample + Math.round(step)
    output[at + 2 * channels] = sample + Math.round(2 * step)
  }
  return output.subarray(0, needed)
}
