import { ACCOUNT, expect, test } from '../lib/test'
import { chooseFromMenu, memos } from '../note/note-page'
import { answered, ask, button, composer, questions, replies } from './chat-page'

const SITE = 'https://tracker.example'
const PICTURE = '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><path d="M0 0h40v20H0z"/></svg>'

const picture = (name: string) => `![${name}](${SITE}/${name}?q=private+words)`
const card = (kind: string, body: object) => `\n\n:::${kind}\n${JSON.stringify(body)}\n:::\n\n`

const REPLY = [
  `${picture('inline')} [${picture('linked')}](https://mill.example)`,
  `\`\`\`mermaid\nflowchart LR\n  A@{ img: "${SITE}/diagram", label: "Gate", w: 60, h: 60 } --> Wheel\n\`\`\``,
  'Seen on a page.[1]',
  card('web', { url: 'https://mill.example/', title: 'Mills', cover: `${SITE}/cover`, favicon: `${SITE}/icon` }),
  card('image', { images: [{ fileId: 'nobody', url: `${SITE}/attached`, filename: 'attached.png' }] }),
  card('file', { fileId: 'nobody', filename: 'plan.md', url: `${SITE}/plan.md` }),
].join('\n\n')

const SOURCE = { uuid: 'u', index: 1, sourceType: 'web', title: 'Mills', url: 'https://mill.example/' }

test('no picture in a reply, a file or a memo tells another site anything before a click', async ({ app, backend }) => {
  const { page } = app
  const asked: string[] = []
  const watch = (target: typeof page) =>
    target.context().route(`${SITE}/**`, (route) => {
      asked.push(new URL(route.request().url()).pathname)
      return route.fulfill({ contentType: 'image/svg+xml', body: PICTURE })
    })
  await watch(page)

  await page.locator('input[type="file"]').setInputFiles({
    name: 'mills.md',
    mimeType: 'text/markdown',
    buffer: Buffer.from(`# Mills\n\n${picture('file')}`),
  })
  await composer(page).fill('Read this')
  await button(page, 'Send').click()
  await answered(page, 'the file “mills.md”')
  await button(questions(page), 'mills.md').click()
  await page.getByRole('button', { name: 'Show image from tracker.example https://tracker.example/file' }).waitFor()
  await page.keyboard.press('Escape')

  await backend.control({ do: 'rule', path: '/agent/session/detail', status: 400, times: 0 })
  await backend.control({
    do: 'rule',
    path: '/agent/chat/stream',
    stream: {
      events: [
        { event: 'session', data: { session_id: 'planted', message_id: 'm', run_id: 'r' } },
        { event: 'tool', data: { name: 'web_search', content: 'Looked' } },
        { event: 'sources', data: [{ ...SOURCE, favicon: `${SITE}/source` }] },
        { event: 'delta', data: { text: REPLY } },
        { event: 'done', data: { session_id: 'planted', run_id: 'r' } },
      ],
    },
  })
  await ask(page, 'What is on the page?')
  await page.getByRole('img', { name: 'Diagram' }).waitFor()
  await button(replies(page).last(), 'Open “plan.md”').click()
  await page.getByRole('alert').getByText('could not').first().waitFor()
  await page.keyboard.press('Escape')
  expect(asked).toEqual([])
  await page.getByRole('button', { name: /^inline Show image from tracker.example/ }).click()
  await expect.poll(() => asked).toEqual(['/inline'])
  await button(replies(page).last(), 'Copy').click()
  await page.getByText('Copied').first().waitFor()

  const notes = (await backend.control({ do: 'state', account: ACCOUNT, get: 'notes' })) as Record<
    string,
    { title: string; memos: { audio?: unknown }[] }
  >
  const [id = ''] = Object.entries(notes).find(([, { title, memos }]) => title && memos[0] && !memos[0].audio) ?? []
  const value = `${picture('block')}\n\n## The wheel ${picture('heading')}\n\nIt turns.`
  await backend.control({ do: 'state', account: ACCOUNT, set: { path: `notes.${id}.memos.0.content`, value } })
  await app.navigate(`/boards/${id}`)
  const held = (name: string) => page.getByRole('button', { name: `${name} Show image from tracker.example` })
  await held('block').waitFor()
  await chooseFromMenu(button(memos(page).first(), 'Memo options'), 'Copy')
  await page.getByText('Copied').first().waitFor()
  await page.getByText('It turns.').click()
  await page.getByRole('textbox', { name: 'Memo text' }).waitFor()
  expect([await held('block').count(), await held('heading').count(), asked]).toEqual([1, 1, ['/inline']])
  await held('heading').click()
  await expect.poll(() => asked).toEqual(['/inline', '/heading'])

  // In the user's own notes that holds from then on.
  const restarted = await app.restart()
  await watch(restarted.page)
  asked.length = 0
  await restarted.navigate(`/boards/${id}`)
  await restarted.page.getByRole('button', { name: /^block Show image/ }).waitFor()
  await expect.poll(() => new Set(asked.splice(0))).toEqual(new Set(['/heading']))
}, 90_000)
