import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { convertOnMac } from './convert-on-mac'

const afconvert = path.resolve('out/resources/bin/afconvert')

test('decodes a compressed recording to samples alone, and leaves no sound behind', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'convert-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  vi.stubEnv('TMPDIR', folder)
  const file = path.join(folder, 'tone.m4a')
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'sine=d=2', '-ac', '2', file])
  for (const channels of [1, 2] as const) {
    const pieces: Buffer[] = []
    for await (const piece of convertOnMac(file, channels, { afconvert })) pieces.push(piece)
    const pcm = Buffer.concat(pieces)
    expect(pcm.length / 32_000 / channels).toBeCloseTo(2, 1)
    expect(pcm.subarray(0, 400).includes('data')).toBe(false)
  }
  const refused = convertOnMac(path.join(folder, 'none'), 1, { afconvert }).next()
  await expect(refused).rejects.toMatchObject({ code: 1 })
  expect(readdirSync(folder)).toEqual(['tone.m4a'])
})
