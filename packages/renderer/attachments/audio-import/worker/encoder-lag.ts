const SIGNAL_FRAMES = 8192
const MIN_CORRELATION = 0.8

/** Low-passed noise: it survives the encoding, and resembles itself at no other lag. */
export function createProbeSignal(): Float32Array {
  let random = 2026
  let value = 0
  return Float32Array.from({ length: SIGNAL_FRAMES }, () => {
    random = (Math.imul(random, 1_664_525) + 1_013_904_223) | 0
    value = 0.8 * value + (0.2 * random) / 2 ** 31
    return value
  })
}

/** How many frames the encoder put in front of the signal. Null unless its beginning and its end both came through. */
export function findEncoderLag(signal: Float32Array, decoded: Float32Array): number | null {
  function correlate(lag: number, start: number, end: number): number {
    let [product, signalEnergy, decodedEnergy] = [0, 0, 0]
    for (let frame = start; frame < end; frame += 1) {
      const expected = signal[frame] ?? 0
      const actual = decoded[frame + lag] ?? 0
      product += expected * actual
      signalEnergy += expected * expected
      decodedEnergy += actual * actual
    }
    return product / Math.sqrt(signalEnergy * decodedEnergy)
  }

  let best = { lag: 0, correlation: 0 }
  for (let lag = 0; lag <= Math.min(SIGNAL_FRAMES, decoded.length - 4096); lag += 1) {
    const correlation = correlate(lag, 2048, 4096)
    if (correlation > best.correlation) best = { lag, correlation }
  }
  const hasEdges =
    correlate(best.lag, 0, 1024) > MIN_CORRELATION && correlate(best.lag, 7168, SIGNAL_FRAMES) > MIN_CORRELATION
  return best.correlation >= MIN_CORRELATION && hasEdges ? best.lag : null
}
