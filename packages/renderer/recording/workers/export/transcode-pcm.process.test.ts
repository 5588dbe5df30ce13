import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { readM4aDuration } from '#shared/recording-domain/m4a/mp4-boxes'
import { createMemoryJob } from './memory-job.fixture'
import { transcodePcm } from './transcode-pcm'

const RATE = 16_000

// Node has no platform encoder, so this is the fallback engine, checked by an independent decoder.
test.each([
  { channels: 1, frames: 165 * RATE + 7 },
  { channels: 2, frames: 18 * 1024 },
  { channels: 1, frames: 100 },
] as const)(
  '$frames frames of $channels channels come back in place and in their exact length',
  async ({ channels, frames }) => {
    const toneAt = (index: number) =>
      8000 * Math.sin((2 * Math.PI * (1100 + 600 * (index % channels)) * Math.floor(index / channels)) / RATE)
    const samples = Int16Array.from({ length: frames * channels }, (_, index) => toneAt(index))
    const { job, output } = createMemoryJob(samples, channels)
    const { sizeBytes } = await transcodePcm(job)

    const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-m4a-'))
    onTestFinished(() => rmSync(folder, { recursive: true }))
    const file = path.join(folder, 'audio.m4a')
    writeFileSync(file, output.bytes)
    const probe = ['-v', 'error', '-show_entries', 'stream=codec_name,channels,duration_ts', '-of', 'csv=p=0', file]
    expect(execFileSync('ffprobe', probe, { encoding: 'utf8' }).trim()).toBe(`aac,${channels},${frames}`)
    expect([sizeBytes, readM4aDuration(output.bytes)]).toEqual([output.bytes.length, frames / RATE])

    const pcm = execFileSync('ffmpeg', ['-v', 'error', '-i', file, '-f', 's16le', '-'], { maxBuffer: 1e8 })
    // The codec's noise is a few hundred. A shift by one sample, or a seam between two segments, is thousands.
    for (let start = 0; start < samples.length; start += 2048) {
      const errors = [...samples.subarray(start, start + 2048)].map(
        (sample, at) => sample - pcm.readInt16LE(2 * (start + at)),
      )
      expect(Math.hypot(...errors) / Math.sqrt(errors.length)).toBeLessThan(1000)
    }
  },
)

test('a read that fails while other segments are being encoded ends the job and aborts its file', async () => {
  const { job, output } = createMemoryJob(new Int16Array(100 * RATE), 1)
  const read = (start: number, end: number) =>
    start === 0 ? Promise.reject(new Error('gone')) : job.pcm.read(start, end)
  await expect(transcodePcm({ ...job, pcm: { ...job.pcm, read } })).rejects.toThrow('gone')
  expect(output.end).toBe('aborted')
})
