import { execFileSync } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { TODO_TYPE } from '#shared/backend-api/todos'
import { addDays, formatClock, localDayOf, localInstant } from '#shared/calendar-domain/day'
import type { Backend } from '../lib/backend'
import { createMeeting } from '../note/sample-meeting'

const YEAR_DAYS = 365
const COUNTS = { notes: 1700, photos: 120, recordings: 200, events: 1200, todos: 800, chats: 300 }
/** Todos that are still open, of the latest. */
const OPEN_TODOS = 60

/** Sizes and detail like those of a telephone's camera. */
function takePhoto(): Blob {
  const scene = 'testsrc2=size=4032x3024,noise=alls=24'
  const args = ['-v', 'error', '-f', 'lavfi', '-i', scene, '-frames:v', '1', '-q:v', '3', '-f', 'mjpeg', 'pipe:1']
  return new Blob([new Uint8Array(execFileSync('ffmpeg', args, { maxBuffer: 64 * 1024 ** 2 }))], { type: 'image/jpeg' })
}

/** Gives an account what one person has after a year of work. */
export async function fillYear(backend: Backend, account: string): Promise<void> {
  const today = localDayOf(Date.now())
  const headers = { 'x-access-token': `dev-${account}` }

  async function send(route: string, init: RequestInit): Promise<string> {
    const answer = await fetch(backend.apiUrl + route, { method: 'POST', ...init })
    const { code, data } = (await answer.json()) as { code: number; data: string }
    if (code !== 0) throw new Error(`${route} was refused with ${code}`)
    return data
  }
  const post = (route: string, body: object) =>
    send(route, { headers: { ...headers, 'content-type': 'application/json' }, body: JSON.stringify(body) })
  const write = (path: string, value: unknown) => backend.control({ do: 'state', account, set: { path, value } })

  await backend.control({
    do: 'state',
    account,
    seed: { notes: COUNTS.notes - COUNTS.recordings, chats: COUNTS.chats },
  })
  const notes = (await backend.control({ do: 'state', account, get: 'notes' })) as Record<
    string,
    { createTime: number }
  >
  const newestFirst = Object.entries(notes).sort(([, one], [, other]) => other.createTime - one.createTime)
  const noteIds = newestFirst.map(([id]) => id)

  const photo = takePhoto()
  for (let number = 0; number < COUNTS.photos; number += 1) {
    const [noteId = '', note] = newestFirst[number * 3] ?? []
    const fileId = randomUUID()
    const form = new FormData()
    for (const [name, value] of Object.entries({ type: 'image', fileId, noteId })) form.append(name, value)
    form.append('file', photo, `Photo ${number}.jpg`)
    await send('/file/upload', { headers, body: form })
    await write(`notes.${noteId}.attachments`, [{ fileId, type: 'image', createTime: note?.createTime }])
  }
  for (let number = 0; number < COUNTS.recordings; number += 1) {
    const createTime = localInstant(addDays(today, -Math.floor((number * YEAR_DAYS) / COUNTS.recordings)), 600)
    await write(`notes.meeting${number}`, createMeeting(number, createTime))
  }
  for (let number = 0; number < COUNTS.events; number += 1) {
    const day = addDays(today, 30 - Math.floor((number * YEAR_DAYS) / COUNTS.events))
    const start = localInstant(day, 480 + (number % 5) * 105)
    const time = { allDay: false, start, end: start + 3_600_000, timezone: 'UTC' }
    await post('/calendar/event/add', { title: `Appointment ${number}`, ...time })
  }
  for (let number = 0; number < COUNTS.todos; number += 1) {
    const day = addDays(today, 14 - Math.floor((number * YEAR_DAYS) / COUNTS.todos))
    const minute = 540 + (number % 8) * 60
    const date = number % 4 === 0 ? {} : { date: localInstant(day, minute), time: formatClock(minute) }
    const noteId = number % 3 === 0 ? noteIds[number] : undefined
    const type = number % 10 === 0 ? TODO_TYPE.priority : TODO_TYPE.normal
    const todoId = await post('/todo/create', { content: `Answer letter ${number}`, type, noteId, ...date })
    if (number >= OPEN_TODOS) await post('/todo/update', { todoId, isCompleted: true })
  }
}
