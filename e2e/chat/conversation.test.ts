import { API_CODE } from '#shared/backend-api/codes'
import { openInputMethod } from '../lib/input-method'
import { expect, test } from '../lib/test'
import {
  answered,
  ask,
  button,
  composer,
  holdQuestion,
  messages,
  pathOf,
  questions,
  replies,
  scroller,
} from './chat-page'

const STREAM = { do: 'rule', path: '/agent/chat/stream' } as const

test('a question is answered, edited and answered again, and the alternatives are still there later', async ({
  app,
  backend,
}) => {
  const { page } = app
  await composer(page).click()
  const inputMethod = await openInputMethod(page)
  await inputMethod.compose('chaoxi')
  await inputMethod.press('Enter')
  await inputMethod.finish('潮汐')
  expect([await composer(page).inputValue(), await questions(page).count()]).toEqual(['潮汐', 0])

  const readHistoryLength = () => page.evaluate(() => history.length)
  const historyLength = await readHistoryLength()
  await backend.control({ ...STREAM, stream: { splitBytes: true } })
  const announcement = page.getByRole('status').filter({ hasText: '潮汐' }).waitFor({ state: 'attached' })
  await page.keyboard.press('Enter')
  await answered(page, '潮汐')
  await announcement
  await expect.poll(pathOf(page)).toMatch(/^\/ai\/[\w-]+$/)
  expect([await readHistoryLength(), await composer(page).inputValue()]).toEqual([historyLength, ''])

  await button(questions(page), 'Edit').click()
  await page.getByRole('textbox', { name: 'Edit question' }).fill('When is the ebb?')
  await page.keyboard.press('Enter')
  await answered(page, 'When is the ebb?')
  await messages(page).getByText('2/2').waitFor()
  await button(page, 'Good answer').click()
  await button(page, 'Previous answer').press('Enter')
  await answered(page, '潮汐')
  await button(page, 'Previous answer').and(page.locator(':focus')).waitFor()
  await button(page, 'Answer again').click()
  await messages(page).getByText('3/3').waitFor()

  await page.reload()
  await button(page, 'Previous answer').click()
  await answered(page, 'When is the ebb?')
  expect(await button(page, 'Good answer').getAttribute('aria-pressed')).toBe('true')
  expect(await questions(page).allInnerTexts()).toEqual(['When is the ebb?'])
})

test('a reply survives a reload, leaves the scroll position alone, and can be stopped before it begins', async ({
  app,
  backend,
}) => {
  const { page } = app
  await backend.control({ do: 'state', account: 'ida', seed: { chatMessages: 20 } })
  await app.navigate('/ai/long-chat')
  await questions(page).last().waitFor()
  await ask(page, '/long')
  await messages(page).getByText('word11 ').waitFor()
  await page.reload()
  const reply = replies(page).last()
  await reply.getByText('word21 ').waitFor()

  const readTop = () => scroller(page).evaluate(({ scrollTop }) => scrollTop)
  await scroller(page).hover()
  await page.mouse.wheel(0, -400)
  await button(page, 'Scroll to start').click()
  await expect.poll(readTop).toBe(0)
  await page.locator('[aria-current="location"][aria-label="Question 1"]').waitFor({ state: 'attached' })
  const written = await reply.getByRole('paragraph').count()
  await reply.getByRole('paragraph').nth(Math.min(written, 19)).waitFor()
  expect(await readTop()).toBe(0)
  expect((await reply.innerText()).match(/word1 word2 /g)).toHaveLength(1)

  await app.navigate('/ai')
  await page.getByRole('heading', { name: 'What’s on your mind?' }).waitFor()
  const release = await holdQuestion(page)
  await ask(page, '/long')
  await button(page, 'Stop').click()
  release()
  await page.getByText('The answer was stopped.').waitFor()
  expect(await backend.calls('/agent/chat/cancel')).toHaveLength(1)
})

test('another chat opens at its end, however far up the one before was read', async ({ app, backend }) => {
  const { page } = app
  await backend.control({ do: 'state', account: 'ida', seed: { chatMessages: 20 } })
  await app.navigate('/ai/long-chat')
  await questions(page).last().waitFor()
  await app.navigate('/ai')
  await page.getByRole('heading', { name: 'What’s on your mind?' }).waitFor()
  await ask(page, '/long')
  const readTop = () => scroller(page).evaluate(({ scrollTop }) => scrollTop)
  await expect.poll(readTop).toBeGreaterThan(20)
  await scroller(page).hover()
  await page.mouse.wheel(0, -9000)
  await expect.poll(readTop).toBe(0)

  await app.navigate('/ai/long-chat')
  await expect.poll(readTop).toBeGreaterThan(500)
})

test('an answer that was stopped or lost with the server does not look whole later', async ({ app, backend }) => {
  const { page } = app
  await ask(page, '/long')
  await messages(page).getByText('word11 ').waitFor()
  await button(page, 'Stop').click()
  await ask(page, '/long once more')
  await messages(page).getByText('word11 ').nth(1).waitFor()
  await backend.stop('SIGKILL')
  await backend.start()
  await page.reload()
  await replies(page).first().getByText('The answer was stopped.').waitFor()
  await replies(page).last().getByText('The answer could not be finished. Try again.').waitFor()
  await button(page, 'Answer again').last().click()
  await messages(page).getByText('word11 ').nth(1).waitFor()
})

test('each way in which a stream fails has a way on, and no question is asked twice', async ({ app, backend }) => {
  const { page } = app
  const notice = messages(page).getByRole('alert')

  await backend.control({ ...STREAM, stream: { cutAfter: 5, pauseMs: 400 } })
  await backend.control({ do: 'rule', path: '/agent/chat/resume', status: 503 })
  await ask(page, 'cut')
  await expect.poll(() => backend.calls('/agent/chat/resume')).toMatchObject([{ status: 503 }])
  await button(notice, 'Resume').click()
  await answered(page, 'cut')

  for (const question of ['lost', 'twice']) {
    await backend.control({ ...STREAM, code: API_CODE.noCredits })
    await ask(page, question)
    await questions(page).getByText(question).waitFor()
    await notice.getByText('Your credits are used up').waitFor()
  }
  // What did not get through makes room for the next question, and is kept.
  await expect.poll(() => composer(page).inputValue()).toBe('lost')
  // Paced, since an end that arrives in one chunk with the bad frame is still delivered.
  await backend.control({ ...STREAM, stream: { badFrameAt: 0, pauseMs: 600 } })
  await button(notice, 'Send again').click()
  await notice.getByText('The answer could not be finished').waitFor()
  await button(notice, 'Send again').click()
  await answered(page, 'twice')
  const sent = (await backend.calls('/agent/chat/stream'))
    .slice(2)
    .map(({ body }) => (body as { message_id: string }).message_id)
  expect([sent.length, new Set(sent).size]).toEqual([3, 1])
  await page.reload()
  await answered(page, 'twice')
  expect(await questions(page).allInnerTexts()).toEqual(['cut', 'twice'])

  await backend.control({ ...STREAM, status: 401 })
  await ask(page, 'signed out')
  await expect.poll(pathOf(page)).toBe('/auth')
})

test('an answer is copied without its markers, its notice leaves Send in reach, and right-to-left text reads right', async ({
  app,
  backend,
}) => {
  const { page } = app
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await ask(page, '/sources')
  await answered(page, 'who lets the water go')
  await composer(page).click()
  await page.keyboard.type('מתי הטחנה עובדת? mill')
  await button(page, 'Copy').last().click()
  await page.keyboard.type(' wheel')
  await page.getByText('Copied').waitFor()
  const box = await page.locator('[data-slot="ai-composer"]').boundingBox()
  await composer(page).focus()
  await page.mouse.click((box?.x ?? 0) + (box?.width ?? 0) / 2, (box?.y ?? 0) + (box?.height ?? 0) - 20)
  await page.keyboard.type('!')
  expect(await composer(page).inputValue()).toBe('מתי הטחנה עובדת? mill wheel!')
  // "Stop" takes its place, and is not pressed by a double click.
  await button(page, 'Send').dblclick({ timeout: 2000 })
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/lets the water go\.\*\*\n\n.* too\.$/)

  await answered(page, 'עובדת')
  const readDirections = (texts: ReturnType<typeof questions>) =>
    texts.evaluateAll((elements) => elements.map((element) => getComputedStyle(element).direction))
  expect(await readDirections(questions(page).getByText('עובדת'))).toEqual(['rtl'])
  expect(await readDirections(replies(page).last().locator('p, blockquote'))).toEqual(['ltr', 'rtl', 'rtl'])

  // What is pasted goes where typed words go, though the button has the focus.
  await button(page, 'Copy').last().press('Enter')
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toContain('עובדת')
  await page.keyboard.press('Control+v')
  await expect.poll(() => composer(page).inputValue()).toContain('עובדת')

  await page.setViewportSize({ width: 600, height: 800 })
  await backend.control({ do: 'rule', path: '/agent/session/list', bodyIncludes: 'keyword', status: 400 })
  await button(page, 'Chat history').click()
  await page.getByRole('searchbox', { name: 'Search chats' }).fill('ｗａｔｅｒ')
  await page.getByRole('alert').getByText('The chats did not load.').waitFor()
  await button(page, 'Retry').click()
  await page.getByRole('button', { name: /Watering plan/ }).waitFor()
})
