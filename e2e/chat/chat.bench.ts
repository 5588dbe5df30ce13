/*
 * Measures how much work a long streamed reply costs the page, below 200 stored messages and in an
 * empty chat. measure seeds the chat to each size and has measureReply load it, script the
 * backend's stream, send a question and read the costs over a DevTools session. The empty chat
 * only supplies the base of the ratio. Seeding has to come before each run, because the page loads
 * the stored chat at its start.
 */
import type { CDPSession, Page } from 'playwright-core'
import type { BenchRow } from '#shared/bench/bench-row'
import { startApplication } from '../lib/application'
import { type Backend, startBackend } from '../lib/backend'
import { createBenchFolders } from '../lib/user-data'
import { composer } from './chat-page'

const REPLY_CHARACTERS = 20_000
const PIECE_INTERVAL_MS = 5
const SECTION =
  '## The gate\n\nThe pond fills on the **flood** and drives the wheel on the *ebb*. Milling began fifty minutes later each day, so the miller slept with the moon and not with the sun.\n\n- One gate, `hinged` at the top\n- One wheel\n\n'

export async function measure(): Promise<BenchRow[]> {
  const backend = await startBackend()
  const { configFolder } = await createBenchFolders('bench', 'off')
  const application = await startApplication({ configFolder, env: { TESSALOOM_API_URL: backend.apiUrl } })
  try {
    const page = await application.findPage('/ai')
    await backend.control({ do: 'state', account: 'bench', seed: { chatMessages: 0 } })
    const empty = await measureReply(page, backend)
    await backend.control({ do: 'state', account: 'bench', seed: { chatMessages: 200 } })
    const long = await measureReply(page, backend)
    return [
      {
        what: 'script time of a 20 kB reply below 200 messages',
        value: `${long.scriptMs.toFixed(0)} ms`,
        aim: 'under 2000 ms',
      },
      {
        what: 'processor time of the longest task during that reply',
        value: `${long.longestTaskMs.toFixed(0)} ms`,
        aim: 'under 50 ms',
      },
      {
        what: 'its script time against an empty chat',
        value: `${(long.scriptMs / empty.scriptMs).toFixed(2)} x`,
        aim: 'under 1.3 x',
      },
    ]
  } finally {
    // The application goes first, so it does not lose its backend while still running.
    await application.dispose()
    await backend.dispose()
  }
}

function scriptedEvents() {
  // Repeats the section past the wanted length and cuts it to exactly 20,000 characters.
  const reply = SECTION.repeat(Math.ceil(REPLY_CHARACTERS / SECTION.length)).slice(0, REPLY_CHARACTERS)
  const ids = { session_id: 'long-chat', message_id: 'question' }
  const done = { ...ids, run_id: 'run', reply, usage: { cost: 0 }, timing: { first_output_ms: 0, full_response_ms: 0 } }
  // Pieces of up to ten characters give 2,000 deltas, about ten seconds at 5 ms each. [\s\S] also
  // matches line breaks, which a dot would drop from the text.
  const deltas = (reply.match(/[\s\S]{1,10}/g) ?? []).map((text) => ({ event: 'delta', data: { text } }))
  // The later message_id overrides "question" from the spread, so the reply ends under its own id.
  return [{ event: 'session', data: ids }, ...deltas, { event: 'done', data: { ...done, message_id: 'reply' } }]
}

/** From the key press that sends the question until the reply has ended. */
async function measureReply(page: Page, backend: Backend): Promise<{ scriptMs: number; longestTaskMs: number }> {
  await page.goto(new URL('/ai/long-chat', page.url()).href)
  await composer(page).fill('Tell me about the gate')
  // Gives the chat time to load and settle, so that this work stays out of the measurement and is
  // done before the detail route is made to fail.
  await page.waitForTimeout(3000)
  await backend.control({
    do: 'rule',
    path: '/agent/chat/stream',
    stream: { events: scriptedEvents(), pauseMs: PIECE_INTERVAL_MS },
  })
  // The scripted reply is not stored, so the stored chat must not replace it.
  await backend.control({ do: 'rule', path: '/agent/session/detail', status: 400 })

  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  // ScriptDuration is a running total in seconds, hence the factor and the subtraction of an
  // earlier reading. A missing metric becomes NaN and shows in the result instead of passing for 0
  // ms.
  async function readScriptMs(): Promise<number> {
    const { metrics } = await session.send('Performance.getMetrics')
    return (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? Number.NaN) * 1000
  }

  // Tracing starts before the first reading and stops after the second, which keeps its own start
  // and end out of the script time.
  const stopTracing = await traceLongestTask(session)
  const before = await readScriptMs()
  await page.keyboard.press('Enter')
  // Playwright's own polling would count as script time.
  await page.evaluate(async () => {
    // Looks only twice a second to add little script time itself. The last half second takes in
    // work that follows the end of the reply.
    const status = () => document.querySelector('[data-slot="message-scroller"] > output')?.textContent
    do await new Promise((resolve) => setTimeout(resolve, 500))
    while (status() !== 'Answer finished')
    await new Promise((resolve) => setTimeout(resolve, 500))
  })
  const scriptMs = (await readScriptMs()) - before
  const longestTaskMs = await stopTracing()
  await session.detach()
  return { scriptMs, longestTaskMs }
}

/** Measures in processor time, which other programs on the machine do not inflate. */
async function traceLongestTask(session: CDPSession): Promise<() => Promise<number>> {
  const events: { name?: string; tid?: number; tdur?: number; args?: { name?: string } }[] = []
  session.on('Tracing.dataCollected', ({ value }) => events.push(...value))
  await session.send('Tracing.start', {
    traceConfig: { includedCategories: ['disabled-by-default-devtools.timeline'] },
  })
  return async () => {
    // The listener is attached before the end is requested, so completion cannot be missed. By
    // then the collected events have all arrived.
    await Promise.all([
      new Promise((resolve) => session.once('Tracing.tracingComplete', resolve)),
      session.send('Tracing.end'),
    ])
    // Thread names come as events of their own; they pick out the main threads of pages, so tasks
    // of other threads do not count.
    const pageThreads = new Set(events.filter(({ args }) => args?.name === 'CrRendererMain').map(({ tid }) => tid))
    const tasks = events.filter(({ name, tid }) => name === 'RunTask' && pageThreads.has(tid))
    // Without tasks the maximum would be 0 and look like a perfect result.
    if (tasks.length === 0) throw new Error('The trace holds no task of a page')
    // Trace durations are in microseconds: 42,000 becomes 42 ms. A task without a duration counts
    // as 0.
    return tasks.reduce((longest, { tdur = 0 }) => Math.max(longest, tdur), 0) / 1000
  }
}
