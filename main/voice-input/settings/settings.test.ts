/*
 * Runs the store and the coordinator together on a real file, in a new temporary directory for
 * each test. The table checks what a single load makes of different file contents. The later tests
 * send updates through a coordinator and then read the file again with a new store, so that they
 * see what was saved and not what was remembered.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'
import { createVoiceInputSettingsCoordinator } from './settings-coordinator'
import { createVoiceInputSettingsStore } from './settings-store'

const log = { info: vi.fn(), warn: vi.fn(), error: vi.fn() }
let directory = ''
/**
 * A function, because the directory is known only once beforeEach has run.
 */
const file = () => path.join(directory, 'voice-input-settings.json')

beforeEach(async () => {
  directory = await mkdtemp(path.join(os.tmpdir(), 'voice-settings-'))
})
afterEach(() => rm(directory, { recursive: true }))

async function load(content?: unknown) {
  // A string is written as it stands, so that broken JSON can be tried, and undefined keeps
  // whatever file is there. The new store has nothing in memory and must read the disk.
  if (content !== undefined) await writeFile(file(), typeof content === 'string' ? content : JSON.stringify(content))
  return createVoiceInputSettingsStore(file(), log).loadVoiceInputSettings()
}

const keys = (...names: string[]) => ({ keys: names })

test.each<{ case: string; content: unknown; expected: object }>([
  { case: 'no file', content: undefined, expected: { enabled: true, guideCompleted: false } },
  {
    case: 'a file older than the guide',
    content: { enabled: false },
    expected: { enabled: false, guideCompleted: true },
  },
  {
    case: 'a field of the wrong type',
    content: { enabled: 'yes', sttLanguage: 'eng', compatibleSelectionRead: true },
    expected: { enabled: true, sttLanguage: 'eng', compatibleSelectionRead: true },
  },
  { case: 'a list', content: [], expected: { enabled: true } },
  { case: 'no JSON', content: '{', expected: { enabled: true } },
  {
    case: 'a refusal to copy in no JSON',
    content: '{"compatibleSelectionRead": false, "ena',
    expected: { persistedConfigCorrupted: true },
  },
  {
    case: 'a damaged choice about copying',
    content: { compatibleSelectionRead: 'no' },
    expected: { persistedConfigCorrupted: true },
  },
  { case: 'a damaged guide mark', content: { guideCompleted: 1 }, expected: { guideCompleted: false } },
  { case: 'the language that older versions stored', content: { sttLanguage: 'zho' }, expected: { sttLanguage: '' } },
  {
    case: 'an old chord',
    content: { activationShortcut: keys('left_command', 'key_k'), dictationPostProcessLevel: 3 },
    expected: { dictationShortcut: keys('command', 'key_k'), dictationPostProcessLevel: 2 },
  },
  {
    case: 'the assistant’s chord taken by dictation',
    content: { dictationShortcut: keys('fn', 'space') },
    expected: { assistantShortcut: null },
  },
])('reads $case', async ({ content, expected }) => {
  const settings = await load(content)
  // Only the keys named in the table are compared, so a case says nothing about the other
  // settings.
  expect(settings).toMatchObject(expected)
})

async function open() {
  const store = createVoiceInputSettingsStore(file(), log)
  // The two methods are handed over without their object, which works because they use no this.
  return createVoiceInputSettingsCoordinator({ load: store.loadVoiceInputSettings, save: store.saveVoiceInputSettings })
}

test('a damaged choice keeps reading by copy off until the user chooses; a chosen language is kept', async () => {
  // 0 is no boolean, so the field counts as damaged and the snapshot gets the mark.
  await writeFile(file(), '{"compatibleSelectionRead": 0}')
  const settings = await open()
  // This patch does not touch copying, so the commit carries the mark along and the payload writes
  // false.
  await settings.update({ guideCompleted: true })
  const saved = JSON.parse(await readFile(file(), 'utf8'))
  expect(saved).toMatchObject({ compatibleSelectionRead: false })
  await settings.update({ sttLanguage: 'zho' })
  // 'zho' now stands in the map of languages, where it needs no mark to count as chosen.
  expect(await load()).toMatchObject({ sttLanguage: 'zho', compatibleSelectionRead: false })
  // An explicit choice drops the mark, and from then on the file holds the choice itself.
  const healed = await settings.update({ compatibleSelectionRead: true })
  expect(healed).toMatchObject({ compatibleSelectionRead: true })
  expect(healed.persistedConfigCorrupted).toBeUndefined()
  expect(await load()).toMatchObject({ compatibleSelectionRead: true })
})

test('each account has its own language, and that of an older file goes to whoever is signed in', async () => {
  // With the mark beside it, 'zho' is a real choice and not the old default.
  await writeFile(file(), JSON.stringify({ sttLanguage: 'zho', sttLanguageChosen: true }))
  let accountId: string | null = null
  const store = createVoiceInputSettingsStore(file(), log, {}, () => accountId)
  const settings = createVoiceInputSettingsCoordinator({
    load: store.loadVoiceInputSettings,
    save: store.saveVoiceInputSettings,
  })
  const signIn = async (id: string) => {
    accountId = id
    // An empty patch still loads and saves, which brings the language of the new account into the
    // cache; get() alone would return the cached one.
    return (await settings.update({})).sttLanguage
  }
  // The array is filled in order: 'ida' signs in first and takes over the older language, so
  // nothing is left for 'noor'.
  expect([await signIn('ida'), await signIn('noor')]).toEqual(['zho', ''])
  // 'noor' is still signed in here, so 'deu' is filed under that account and 'ida' keeps 'zho'.
  await settings.update({ sttLanguage: 'deu' })
  expect([await signIn('ida'), await signIn('noor')]).toEqual(['zho', 'deu'])
  const restarted = createVoiceInputSettingsStore(file(), log, {}, () => 'ida')
  expect(await restarted.loadVoiceInputSettings()).toMatchObject({ sttLanguage: 'zho' })
})

test.each(['enabled', 'compatibleSelectionRead'] as const)(
  'switching “%s” off works at once, and the last request counts in every save',
  async (field) => {
    for (const requests of [[true, false], [false, true], [false]]) {
      const settings = await open()
      // Starts each round switched on, so that switching off is a real change and not what the
      // round before left behind.
      await settings.update({ [field]: true })
      const seen: unknown[] = []
      const onOptimisticDisable = () => void seen.push('off')
      const onCommitted = (committed: VoiceInputSettingsSnapshot) => void seen.push(committed[field])
      const last = requests.at(-1)
      // The updates are started together, without waiting for one another, so that their commits
      // overlap with later requests.
      await Promise.all(
        requests.map((value) => settings.update({ [field]: value }, { onOptimisticDisable, onCommitted })),
      )
      // For [false, true] this is 'off', true, true, and for [true, false] it is 'off', false,
      // false: the hook for switching off comes first, and even the outdated request commits the
      // last value.
      expect(seen).toEqual(['off', ...requests.map(() => last)])
      expect(await load()).toMatchObject({ [field]: last })
    }
  },
)

test('an invalid chord changes nothing', async () => {
  const settings = await open()
  // There is no file, so the chord clashes with the default one for dictation. The language in the
  // same patch must be refused with it.
  const clash = settings.update({ assistantShortcut: keys('fn'), sttLanguage: 'eng' })
  await expect(clash).rejects.toThrow('Invalid voice input activation shortcut (duplicate_slot_conflict).')
  // Both names set the dictation chord, and here they disagree, which is a plain error and not one
  // of validation.
  await expect(settings.update({ dictationShortcut: keys('fn'), activationShortcut: keys('f13') })).rejects.toThrow(
    'Conflicting',
  )
  expect(await settings.get()).toMatchObject({ sttLanguage: '' })
})
