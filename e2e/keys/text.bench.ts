import { execFile } from 'node:child_process'
import { once } from 'node:events'
import { createReadStream } from 'node:fs'
import path from 'node:path'
import { promisify } from 'node:util'
import type { BenchRow } from '#shared/bench/bench-row'
import { type Desktop, openDesktop } from '../lib/desktop'
import { startTextHelper } from './helper'

const run = promisify(execFile)
const TEXT = 'Grüße, 你好 & <b>'
const TIMES = 30
/** The baseline: pastes text into another program without saving the clipboard or checking the result. */
const SCRIPT = `printf %s "$0" | xclip -selection primary && xdotool key shift+Insert`

/** A terminal that echoes its input to us. Resolves when the whole text has arrived. */
async function openTerminal(desktop: Desktop): Promise<() => Promise<void>> {
  const typed = path.join(desktop.folder, 'typed')
  await run('mkfifo', [typed])
  desktop.start('xterm', ['-e', `stty raw -echo; cat > ${typed}`])
  const stream = createReadStream(typed)
  await once(stream, 'open')
  await desktop.focus('xterm')

  return async () => {
    let missing = Buffer.byteLength(TEXT)
    while (missing > 0) {
      const [chunk] = await once(stream, 'data')
      missing -= chunk.length
    }
  }
}

const medianOf = (values: readonly number[]) => values.toSorted((left, right) => left - right)[values.length >> 1] ?? 0

/** Measures the time from the deliver command until the text appears in another program. */
async function measureTextDelivery(): Promise<{ medianMs: number; ratio: number }> {
  const desktop = await openDesktop()
  try {
    const arrival = await openTerminal(desktop)
    const helper = await startTextHelper(desktop)

    async function measure(deliver: () => Promise<unknown>): Promise<number> {
      const startedAt = performance.now()
      const arrived = arrival().then(() => performance.now() - startedAt)
      await deliver()
      return arrived
    }
    const ours: number[] = []
    const script: number[] = []
    for (let time = 0; time < TIMES; time += 1) {
      ours.push(await measure(() => helper.deliver(TEXT)))
      script.push(await measure(() => once(desktop.start('sh', ['-c', SCRIPT, TEXT]), 'exit')))
    }
    return { medianMs: medianOf(ours), ratio: medianOf(ours) / medianOf(script) }
  } finally {
    await desktop.close()
  }
}

export async function measure(): Promise<BenchRow[]> {
  const result = await measureTextDelivery()
  return [
    {
      what: 'text into another program, against a script',
      value: `${result.ratio.toFixed(2)} x (${result.medianMs.toFixed(1)} ms)`,
      aim: 'under 1.5 x',
    },
  ]
}
