export const WAV_HEADER_BYTES = 44
/** The header counts in 32 bits and includes the 36 bytes of itself that follow the count. */
export const WAV_MAX_PCM_BYTES = 0xffffffff - 36

/** The header of a WAV file with 16-bit samples. */
export function encodeWavHeader(pcmBytes: number, channels = 1, sampleRate = 16_000): Uint8Array<ArrayBuffer> {
  if (!Number.isSafeInteger(pcmBytes) || pcmBytes < 0 || pcmBytes > WAV_MAX_PCM_BYTES) {
    throw new RangeError('PCM payload byte length exceeds WAV container limit')
  }
  if (channels !== 1 && channels !== 2) throw new RangeError('WAV header channels must be 1 or 2')
  const bytesPerFrame = channels * 2
  const header = new Uint8Array(WAV_HEADER_BYTES)
  const view = new DataView(header.buffer)
  const writeText = (offset: number, text: string) => header.set(new TextEncoder().encode(text), offset)
  writeText(0, 'RIFF')
  view.setUint32(4, 36 + pcmBytes, true)
  writeText(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true)
  view.setUint16(22, channels, true)
  view.setUint32(24, sampleRate, true)
  view.setUint32(28, sampleRate * bytesPerFrame, true)
  view.setUint16(32, bytesPerFrame, true)
  view.setUint16(34, 16, true)
  writeText(36, 'data')
  view.setUint32(40, pcmBytes, true)
  return header
}

export function pcmToWav(pcm: Uint8Array, channels = 1, sampleRate = 16_000): Uint8Array<ArrayBuffer> {
  const wav = new Uint8Array(WAV_HEADER_BYTES + pcm.length)
  wav.set(encodeWavHeader(pcm.length, channels, sampleRate))
  wav.set(pcm, WAV_HEADER_BYTES)
  return wav
}

/** The samples of a WAV file, as a view into it; null when it holds none. Its format is taken as agreed on. */
export function wavToPcm(wav: Uint8Array): Uint8Array | null {
  const textAt = (offset: number) => String.fromCharCode(...wav.subarray(offset, offset + 4))
  if (wav.length < WAV_HEADER_BYTES || textAt(0) !== 'RIFF' || textAt(8) !== 'WAVE') return null
  const view = new DataView(wav.buffer, wav.byteOffset, wav.byteLength)
  for (let offset = 12; offset + 8 <= wav.length; ) {
    const size = view.getUint32(offset + 4, true)
    const start = offset + 8
    if (textAt(offset) === 'data') return size > 0 && start < wav.length ? wav.subarray(start, start + size) : null
    offset = start + size + (size % 2)
  }
  return null
}
