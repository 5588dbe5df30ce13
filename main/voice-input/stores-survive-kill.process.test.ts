/*
 * Checks that saved data outlives a sudden kill. The writer is bundled once, then run again and
 * again on the same folder, each time reporting what it found and what it has saved since. Each
 * run must find at least what the runs before it had reported. Several folders are tested side by
 * side, each with its own sequence of runs.
 */
import { spawn } from 'node:child_process'
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { rolldown } from 'rolldown'
import { afterAll, beforeAll, expect, test } from 'vitest'

const PLACES = 10
const KILLS_EACH = 10
const LONGEST_LIFE_MS = 60

let folder = ''
let writer = ''

beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'stores-'))
  writer = path.join(folder, 'writer.cjs')
  const build = await rolldown({ input: path.join(import.meta.dirname, 'store-writer.fixture.ts'), platform: 'node' })
  await build.write({ file: writer, format: 'cjs' })
  await build.close()
})
afterAll(() => rm(folder, { recursive: true }))

interface Life {
  readonly found: { readonly settings: number; readonly history: number; readonly isDamaged: boolean }
  readonly saved: number
}

/** Runs the writer in a child process and kills it at a random moment. */
async function liveAndDie(place: string): Promise<Life> {
  const child = spawn(process.execPath, [writer, place], { stdio: ['ignore', 'pipe', 'inherit'] })
  const lines: string[] = []
  for await (const line of createInterface({ input: child.stdout })) {
    // The countdown starts with the first line, so the report of what was found is already there
    // when the kill comes.
    if (lines.length === 0) setTimeout(() => child.kill('SIGKILL'), Math.random() * LONGEST_LIFE_MS)
    lines.push(line)
  }
  const [found, ...saved] = lines.map((line) => JSON.parse(line))
  return { found, saved: saved.at(-1)?.saved ?? 0 }
}

test('settings and history keep everything saved, whenever the process is killed', async () => {
  const places = Array.from({ length: PLACES }, (_, index) => path.join(folder, String(index)))
  const savedBefore = await Promise.all(
    places.map(async (place) => {
      let saved = 0
      await mkdir(place)
      // Counts from 0 to 10, which makes eleven lives: the last one checks what the tenth kill
      // left behind.
      for (let kill = 0; kill <= KILLS_EACH; kill += 1) {
        const life = await liveAndDie(place)
        expect(life.found.isDamaged).toBe(false)
        // More than was reported is fine, since the kill can fall between a save and its report.
        expect(Math.min(life.found.settings, life.found.history)).toBeGreaterThanOrEqual(saved)
        saved = Math.max(saved, life.saved)
      }
      return saved
    }),
  )
  // Without this, a writer that was killed before each first save would pass unnoticed.
  expect(Math.min(...savedBefore)).toBeGreaterThan(0)
})
