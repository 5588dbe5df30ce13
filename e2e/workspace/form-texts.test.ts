import { addRecordedNote, openAudio, transcript } from '../audio-workspace/recorded-note'
import { signInByCode } from '../lib/account-menu'
import { ACCOUNT, expect, test } from '../lib/test'
import { prepareKill } from '../note/kill-application'
import { addNote, button, chooseFromMenu, post } from '../note/note-page'

const STORED = 'Tide\n\nLock'

test('what two devices write into one text is joined, and for the same line both stand in the form', async ({
  app,
  backend,
}) => {
  const { page } = app
  const send = (path: string, body: object) => post(backend, ACCOUNT, path, body)
  const read = <State>(get: string) => backend.control({ do: 'state', account: ACCOUNT, get }) as Promise<State>

  await send('/agent/memory/create', { id: 'm', content: STORED })
  await send('/contact/add', { contactId: 'c', name: 'Aaron', notes: STORED })
  const skill = { name: 'Skipper', description: '' }
  await send('/agent/skill/create', { ...skill, instruction: STORED })
  const [{ id: skillId }] = await read<[{ id: string }]>('skills')
  await addNote(backend, ACCOUNT, 'n', ['One'])
  await send('/note/edit', { noteId: 'n', summary: STORED })
  const noon = new Date().setHours(12, 0, 0, 0)
  const event = { allDay: false, start: noon, end: noon + 3_600_000, timezone: 'UTC', title: 'Visit' }
  await send('/calendar/event/add', { ...event, remark: STORED })
  const events = Object.values(await read<Record<string, { eventId: string; details: { title: string } }>>('events'))
  const eventId = events.find(({ details }) => details.title === 'Visit')?.eventId

  const item = (text: string) => page.getByRole('listitem').filter({ hasText: text }).first()
  const texts = [
    {
      route: '/settings?section=memory',
      field: 'Edit memory',
      open: () => chooseFromMenu(button(item('Lock'), 'More actions'), 'Edit memory'),
      changeElsewhere: (content: string) => send('/agent/memory/update', { id: 'm', content }),
      state: 'memories',
    },
    {
      route: '/settings?section=contacts',
      field: 'Notes',
      open: () => button(item('Aaron'), 'Edit contact').click(),
      changeElsewhere: (notes: string) => send('/contact/edit', { contactId: 'c', notes }),
      state: 'contacts',
    },
    {
      route: `/ai/skills?skillId=${skillId}`,
      field: 'Instruction',
      open: () => chooseFromMenu(button(page, 'Actions for “Skipper”'), 'Edit'),
      changeElsewhere: (instruction: string) => send('/agent/skill/update', { ...skill, skillId, instruction }),
      state: 'skills',
    },
    {
      route: '/boards',
      field: 'Summary',
      async open() {
        await page.getByText('Note n').first().click({ button: 'right' })
        await page.getByRole('menuitem', { name: 'Edit summary' }).click()
      },
      changeElsewhere: (summary: string) => send('/note/edit', { noteId: 'n', summary }),
      state: 'notes.n',
    },
    {
      route: '/calendar',
      field: 'Add a remark',
      async open() {
        await page.getByRole('button', { name: /^Visit/ }).click()
        await button(page, 'Edit event').click()
      },
      async changeElsewhere(remark: string) {
        const version = await read<number>(`events.${eventId}.version`)
        await send('/calendar/event/edit', { ...event, eventId, version, remark, title: `Visit ${version}` })
        await page.getByRole('button', { name: `Visit ${version}` }).waitFor()
      },
      state: `events.${eventId}`,
    },
  ]
  for (const { route, field, open, changeElsewhere, state } of texts) {
    const editor = page.getByRole('dialog').filter({ has: page.getByRole('textbox', { name: field, exact: true }) })
    const textbox = editor.getByRole('textbox', { name: field, exact: true })
    async function write(words: string, elsewhere: string): Promise<void> {
      await open()
      await textbox.click()
      await page.keyboard.press('Control+End')
      await page.keyboard.type(words)
      await changeElsewhere(elsewhere)
      await button(editor, 'Save').click()
    }
    const expectStored = (text: string) =>
      expect.poll(async () => JSON.stringify(await read(state))).toContain(JSON.stringify(text))

    await app.navigate(route)
    await write(' here', 'Tide there\n\nLock')
    await expectStored('Tide there\n\nLock here')
    await editor.waitFor({ state: 'detached' })

    await write(' and now', 'Tide there\n\nLock at noon')
    const both = 'Tide there\n\nLock at noon\n\nLock here and now'
    await expect.poll(() => textbox.inputValue()).toBe(both)
    await page.getByText('This text was also changed elsewhere.').first().waitFor()
    await button(editor, 'Save').click()
    await expectStored(both)
    await editor.waitFor({ state: 'detached' })
  }
})

test('what is in a form when the session ends is there again for the same account', { timeout: 180_000 }, async ({
  launch,
  backend,
}) => {
  const account = 'ida@reading-room.example'
  const { page, navigate } = await launch({ account: null })
  await signInByCode(page, account)
  async function openInterview(): Promise<void> {
    await page.getByText('Interview with the lock keeper').first().click()
    await openAudio(page)
  }
  async function nameSpeaker(row: number): Promise<void> {
    await transcript(page).getByRole('listitem').nth(row).getByRole('button').first().click()
    await button(page, 'New speaker').click()
  }
  const forms = [
    {
      route: '/settings?section=contacts',
      field: 'Notes',
      open: () => button(page, 'Edit contact').first().click(),
    },
    {
      route: '/ai/skills',
      field: 'Instruction',
      open: () => chooseFromMenu(button(page, 'New skill'), 'Write it yourself'),
    },
    {
      route: '/boards',
      field: 'Notes',
      async open() {
        await openInterview()
        await nameSpeaker(1)
      },
      async openAgain() {
        await openInterview()
        await nameSpeaker(0)
        expect(await page.getByRole('dialog').getByRole('textbox', { name: 'Notes' }).inputValue()).toBe('')
        await page.keyboard.press('Escape')
        await nameSpeaker(1)
      },
    },
  ]
  for (const { route, field, open, openAgain } of forms) {
    const textbox = page.getByRole('dialog').getByRole('textbox', { name: field, exact: true })
    await navigate(route)
    await open()
    await textbox.click()
    await page.keyboard.press('Control+End')
    await page.keyboard.type(' Bees')
    await backend.control({ do: 'auth', account, revoke: true })
    await page.getByText('You were signed out.').waitFor()
    await page.getByLabel('E-mail address').fill(account)
    await button(page, 'Send code').click()
    await page.getByRole('heading', { name: 'Enter the code' }).waitFor()
    await page.keyboard.type('0000')
    await openAgain?.()
    await expect.poll(() => textbox.inputValue()).toContain(' Bees')
    await page.keyboard.press('Escape')
    await button(page, 'Discard changes').click()
    await textbox.waitFor({ state: 'detached' })
  }
})

test('what is in a form when the application ends is there after the next start, unless it was discarded', async ({
  launch,
}) => {
  let app = await launch()
  const forms = [
    { route: '/calendar', opener: 'New event', field: 'Add a title' },
    { route: '/settings?section=contacts', opener: 'Edit contact', field: 'Notes' },
  ]
  for (const { route, opener, field } of forms) {
    const textbox = () => app.page.getByRole('dialog').getByRole('textbox', { name: field, exact: true })
    await app.navigate(route)
    await button(app.page, opener).first().click()
    await textbox().click()
    await app.page.keyboard.type('Bees ')
    app = await app.restart()
    for (const choice of ['Keep and leave', 'Discard draft']) {
      await app.navigate(route)
      await expect.poll(() => textbox().inputValue()).toContain('Bees ')
      const quitting = app.quit()
      await button(app.page, choice).click()
      await quitting
      app = await app.restart()
    }
    await app.navigate(route)
    await button(app.page, opener).first().click()
    expect(await textbox().inputValue()).not.toContain('Bees ')
    await app.page.keyboard.press('Escape')
  }
}, 120_000)

test('words whose save hangs when the application ends are there after the next start', async ({ launch, backend }) => {
  let app = await launch()
  const todo = { todoId: 't', groupId: null, createTime: 1, type: 1, date: null, time: null, isCompleted: false }
  const value = [{ ...todo, content: 'Sweep' }]
  await backend.control({ do: 'state', account: ACCOUNT, set: { path: 'todos', value } })
  for (const id of ['talk', 'walk']) await addRecordedNote(backend, ACCOUNT, id)
  async function openNewSpeaker(): Promise<void> {
    await openAudio(app.page)
    await button(transcript(app.page), 'Speaker 2').first().click()
    await button(app.page, 'New speaker').click()
  }
  const texts = [
    {
      route: '/calendar',
      path: '/todo/update',
      field: 'Todo text',
      open: () => app.page.getByRole('region', { name: 'Todos' }).getByText('Sweep').click(),
      openAgain: async () => {},
      save: () => app.page.keyboard.press('Enter'),
    },
    {
      route: '/boards/talk',
      path: '/note/memo/edit',
      field: 'Marker text',
      async open() {
        await openAudio(app.page)
        await button(transcript(app.page), 'Add marker').first().click()
      },
      openAgain: () => openAudio(app.page),
      save: () => app.page.keyboard.press('Enter'),
    },
    {
      route: '/boards/walk',
      path: '/contact/add',
      field: 'Notes',
      async open() {
        await openNewSpeaker()
        await app.page.getByRole('textbox', { name: 'Name' }).fill('Teun')
      },
      openAgain: openNewSpeaker,
      save: () => button(app.page, 'Add speaker').click(),
    },
  ]
  for (const { route, path, field, open, openAgain, save } of texts) {
    const textbox = () => app.page.getByRole('textbox', { name: field, exact: true })
    await app.navigate(route)
    await open()
    await textbox().click()
    await app.page.keyboard.press('Control+End')
    await app.page.keyboard.type(' the bridge')
    for (const kill of [false, true]) {
      const count = (await backend.calls(path)).length
      await backend.control({ do: 'rule', path, delayMs: 120_000 })
      await save()
      await expect.poll(async () => (await backend.calls(path)).length).toBe(count + 1)
      if (kill) prepareKill(app)()
      app = await app.restart({ kill })
      await app.navigate(route)
      await openAgain()
      await expect.poll(() => textbox().inputValue()).toContain(' the bridge')
    }
    await save()
    await textbox().waitFor({ state: 'detached' })
  }

  await app.navigate('/settings?section=memory')
  await button(app.page, 'Add memory').click()
  await app.page.keyboard.type('Stored after all')
  await backend.control({ do: 'rule', path: '/agent/memory/create', stallAnswerAt: 5 })
  await button(app.page, 'Save').click()
  await expect.poll(async () => (await backend.calls('/agent/memory/create')).length).toBe(1)
  const quitting = app.quit()
  await app.page.getByText('Your latest changes are being saved first.').waitFor()
  await quitting
  app = await app.restart()
  await app.navigate('/settings?section=memory')
  await app.page.getByRole('listitem').filter({ hasText: 'Stored after all' }).waitFor()
  const countKept = () =>
    app.page.evaluate(
      () => Object.keys(localStorage).filter((key) => key.startsWith('tessaloom.unsaved.memory')).length,
    )
  await expect.poll(countKept).toBe(0)
  expect(await app.page.getByRole('dialog').count()).toBe(0)
}, 180_000)

test('a new skill is stored once, also when its answer is lost with the application', async ({ launch, backend }) => {
  const app = await launch()
  await app.navigate('/ai/skills')
  await chooseFromMenu(button(app.page, 'New skill'), 'Write it yourself')
  await app.page.keyboard.type('Skipper')
  await app.page.getByRole('textbox', { name: 'Instruction' }).click()
  await app.page.keyboard.type('Steer by the moon')
  await backend.control({ do: 'rule', path: '/agent/skill/create', stallAnswerAt: 5 })
  await button(app.page, 'Save').click()
  const skills = () => backend.control({ do: 'state', account: ACCOUNT, get: 'skills' })
  await expect.poll(skills).toContainEqual(expect.objectContaining({ instruction: 'Steer by the moon' }))
  prepareKill(app)()

  const { page, navigate } = await app.restart({ kill: true })
  await navigate('/ai/skills')
  await page.getByRole('textbox', { name: 'Instruction' }).click()
  await page.keyboard.press('Control+End')
  await page.keyboard.type(' alone')
  await button(page, 'Save').click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  const named = ((await skills()) as { name: string; instruction: string }[]).filter(({ name }) => name === 'Skipper')
  expect(named.map(({ instruction }) => instruction)).toEqual(['Steer by the moon alone'])
})

test('a word that another device adds while this one saves stays in the vocabulary', async ({ app, backend }) => {
  const { page } = app
  await app.navigate('/settings?section=voice-vocabulary')
  await page.getByRole('textbox', { name: 'New words' }).click()
  await page.keyboard.type('Oosterlee')
  await backend.control({ do: 'rule', path: '/user/setting/update', delayMs: 1500 })
  await page.keyboard.press('Enter')
  await expect.poll(() => backend.calls('/user/setting/update')).toHaveLength(1)
  const settings = [{ key: 'voice_vocabulary', value: '["thrift"]' }]
  await post(backend, ACCOUNT, '/user/setting/update', { settings })
  await button(page, 'Remove “Oosterlee”').waitFor()
  await button(page, 'Remove “thrift”').waitFor()
})
