import { execFile, spawn } from 'node:child_process'
import { readdir, readFile } from 'node:fs/promises'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { promisify } from 'node:util'
import { rolldown } from 'rolldown'
import { expect, test } from 'vitest'
import { frameBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { unwrapVaultResult as need } from '#shared/recording-domain/storage/vault-result'
import { ID, OWNER, startVault } from './start-vault.fixture'

const RECORDINGS = 4
const KILLS_EACH = 25
const LONGEST_LIFE_MS = 100

/** Returns the number of frames that the writer had flushed. */
async function writeUntilKilled(writer: string, rootDir: string): Promise<number> {
  const child = spawn(process.execPath, [writer, rootDir, ID], { stdio: ['ignore', 'pipe', 'inherit'] })
  const signal = new Promise((resolve) => child.once('exit', (_, name) => resolve(name)))
  let flushedFrames = 0
  for await (const line of createInterface({ input: child.stdout })) {
    if (line === '0') setTimeout(() => child.kill('SIGKILL'), Math.random() * LONGEST_LIFE_MS)
    flushedFrames = Number(line)
  }
  expect(await signal).toBe('SIGKILL')
  return flushedFrames
}

/** Opens the vault as the next start would, and checks the recording. */
async function recover(rootDir: string, flushedFrames: number) {
  const { page, folder } = await startVault({ rootDir })
  // A writer that was killed before it created the file leaves none.
  const exists = need(await page.statPcm(ID)) !== null
  if (exists) need(await page.repairPcmTail(ID))
  const samples = exists ? (await readFile(path.join(rootDir, ID, 'pcm.bin'))).subarray(4096) : Buffer.alloc(0)
  const manifest = JSON.parse(need(await page.readMeta(ID, { kind: 'manifest' })) ?? '{"totalFrames":0}')
  expect(samples.length).toBeGreaterThanOrEqual(Math.max(flushedFrames, manifest.totalFrames) * frameBytes(2))
  const expected = Buffer.alloc(samples.length)
  for (let frame = 0; frame * frameBytes(2) < expected.length; frame += 1) {
    expected.subarray(frame * frameBytes(2), (frame + 1) * frameBytes(2)).fill(frame + 1)
  }
  expect(samples.equals(expected)).toBe(true)
  expect((await readdir(rootDir, { recursive: true })).filter((name) => name.endsWith('.tmp'))).toEqual([])
  return { page, folder, samples }
}

test('a recording keeps every flushed frame whenever its writer is killed, and exports to the sample', async () => {
  const { folder: scratch } = await startVault()
  const writer = path.join(scratch, 'writer.mjs')
  const build = await rolldown({ input: path.join(import.meta.dirname, 'frame-writer.fixture.ts'), platform: 'node' })
  await build.write({ file: writer })

  async function recordAndExport(rootDir: string): Promise<void> {
    let flushedFrames = 0
    for (let kill = 0; kill < KILLS_EACH || flushedFrames === 0; kill += 1) {
      flushedFrames = Math.max(flushedFrames, await writeUntilKilled(writer, rootDir))
      await recover(rootDir, flushedFrames)
    }
    const { page, folder, samples } = await recover(rootDir, flushedFrames)
    need(
      await page.exportAudioToDisk({
        exportId: 'e',
        recordingId: ID,
        owner: OWNER,
        kind: 'pcm-as-wav',
        suggestedFileName: 'a',
      }),
    )
    const wav = path.join(folder, 'a.wav')
    const probe = ['-v', 'error', '-show_entries', 'stream=sample_rate,channels,duration_ts', '-of', 'csv=p=0', wav]
    expect((await promisify(execFile)('ffprobe', probe)).stdout.trim()).toBe(`16000,2,${samples.length / 4}`)
    expect((await readFile(wav)).subarray(44).equals(samples)).toBe(true)
  }
  await Promise.all(
    Array.from({ length: RECORDINGS }, (_, index) => recordAndExport(path.join(scratch, String(index)))),
  )
})
