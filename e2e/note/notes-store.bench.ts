import type { BenchRow } from '#shared/bench/bench-row'
import { type Backend, startBackend } from '../lib/backend'
import { createMeeting, WORDS } from './sample-meeting'

/** Recorded meetings of an hour, with 200 kB each. */
const MEETINGS = [0, 35, 200]
const ROUNDS = 60
const SEARCHED = ['sight', 'vertrag miet', '契約', WORDS[0] ?? '']

async function post({ apiUrl }: Backend, route: string, body: object): Promise<void> {
  const headers = { 'content-type': 'application/json', 'x-access-token': 'dev-bench' }
  const answer = await fetch(apiUrl + route, { method: 'POST', headers, body: JSON.stringify(body) })
  const { code } = (await answer.json()) as { code: number }
  if (code !== 0) throw new Error(`${route} was refused with ${code}`)
}

async function medianMs(work: (round: number) => Promise<void>): Promise<number> {
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) {
    const startedAt = performance.now()
    await work(round)
    times.push(performance.now() - startedAt)
  }
  return times.sort((a, b) => a - b)[ROUNDS / 2] ?? 0
}

async function measureWith(meetings: number): Promise<BenchRow[]> {
  const backend = await startBackend()
  const source = 'desktop'
  for (let number = 0; number < meetings; number += 1) {
    const set = { path: `notes.meeting${number}`, value: createMeeting(number) }
    await backend.control({ do: 'state', account: 'bench', set })
  }
  await post(backend, '/note/add', { noteId: 'n', source, type: 'note' })
  await post(backend, '/note/memo/add', { noteId: 'n', memoId: 'm', content: '', color: null, source })
  const saveMs = await medianMs((round) =>
    post(backend, '/note/memo/edit', { noteId: 'n', memoId: 'm', source, content: `Typed ${round}` }),
  )
  await backend.stop()
  const startedAt = performance.now()
  await backend.start()
  const startMs = performance.now() - startedAt
  // By then all notes are in the index.
  await new Promise((resolve) => setTimeout(resolve, 5000 + meetings * 100))
  const searchMs: string[] = []
  for (const keyword of SEARCHED) {
    const time = await medianMs(() => post(backend, '/note/keyword/page', { keyword, type: 'note', page: 1 }))
    searchMs.push(time.toFixed(1))
  }
  await backend.dispose()
  const size = `${Math.round(meetings / 5)} MB of transcripts`
  return [
    { what: `${size}: save a memo`, value: `${saveMs.toFixed(1)} ms`, aim: 'twice that without any' },
    { what: `${size}: start the local server`, value: `${startMs.toFixed(0)} ms`, aim: 'under 1000 ms' },
    { what: `${size}: search`, value: `${searchMs.join(', ')} ms`, aim: 'under 50 ms' },
  ]
}

/** What a growing store of notes costs. */
export async function measure(): Promise<BenchRow[]> {
  const rows: BenchRow[] = []
  for (const meetings of MEETINGS) rows.push(...(await measureWith(meetings)))
  return rows
}
