import { expect, onTestFinished, test, vi } from 'vitest'
import { allDay, event, MONDAY, timed } from '../events.fixture'
import {
  buildEventDraftFromForm,
  buildEventPatchFromForm,
  createEditorForm,
  eventToFormValues,
  formSchedule,
} from './editor-form'
import {
  isRecurrenceChanged,
  moveDraftToDay,
  onDeviceClock,
  setDraftRecurrence,
  setDraftStartTime,
  toggleDraftAllDay,
} from './form-changes'
import { buildTimeOptions, parseTypedEnd, parseTypedStart, parseTypedTime } from './time-options'

const form = (startMin: number, endMin: number) => createEditorForm({ day: MONDAY, startMin, endMin })

test.each([
  ['an end before the start is on the next day', form(1320, 60), timed(MONDAY, 22, 25)],
  ['an event lasts at least 15 minutes', form(600, 605), timed(MONDAY, 10, 10.25)],
  ['a later start keeps the duration', setDraftStartTime(form(1320, 60), 1380), timed(MONDAY, 23, 26)],
  ['the latest start is 23:30', setDraftStartTime(form(600, 660), 1430), timed(MONDAY, 23.5, 24.5)],
  [
    'all day and back restores the times',
    toggleDraftAllDay(toggleDraftAllDay(form(840, 930))),
    timed(MONDAY, 14, 15.5),
  ],
  [
    'timed and back restores the days',
    toggleDraftAllDay(toggleDraftAllDay(eventToFormValues(event('e', allDay(MONDAY, 3))))),
    allDay(MONDAY, 3),
  ],
  [
    'a rule moves the event to its first day',
    setDraftRecurrence(form(600, 660), 'FREQ=WEEKLY;BYDAY=TH'),
    timed('2024-05-09', 10, 11),
  ],
])('%s', (_, edited, schedule) => {
  expect(formSchedule(edited)).toEqual(schedule)
})

test('a newly chosen time repeats on this device’s clock, and a new day alone keeps the zone', () => {
  onTestFinished(() => void vi.unstubAllEnvs())
  vi.stubEnv('TZ', 'Europe/Berlin')
  // In Honolulu it is still Monday.
  const schedule = { ...timed('2024-05-07', 6, 7), timeZone: 'Pacific/Honolulu' }
  const loaded = eventToFormValues(event('e', schedule, { recurrenceRule: 'FREQ=WEEKLY;BYDAY=MO' }))
  const later = setDraftStartTime(loaded, 480)
  expect([formSchedule(later), later.recurrenceRule]).toEqual([timed('2024-05-07', 8, 9), 'FREQ=WEEKLY;BYDAY=TU'])
  expect(isRecurrenceChanged(later)).toBe(false)
  expect(formSchedule(moveDraftToDay(loaded, '2024-05-08'))).toMatchObject({ timeZone: 'Pacific/Honolulu' })
})

test('an unsaved event stays when it is while the device travels', () => {
  onTestFinished(() => void vi.unstubAllEnvs())
  vi.stubEnv('TZ', 'Europe/Berlin')
  const created = setDraftRecurrence(form(60, 120), 'FREQ=WEEKLY;BYDAY=MO')
  const edited = setDraftStartTime(eventToFormValues(event('e', timed(MONDAY, 9, 10))), 960)
  const [night, afternoon] = [timed(MONDAY, 1, 2), timed(MONDAY, 16, 17)]

  vi.stubEnv('TZ', 'America/New_York')
  expect([created, edited].map(formSchedule)).toEqual([night, afternoon])
  const opened = [created, edited].map(onDeviceClock)
  expect(opened).toMatchObject([
    { day: '2024-05-05', startMin: 1140, recurrenceRule: 'FREQ=WEEKLY;BYDAY=SU' },
    { day: MONDAY, startMin: 600 },
  ])
  const here = [night, afternoon].map((schedule) => ({ ...schedule, timeZone: 'America/New_York' }))
  expect(opened.map(formSchedule)).toEqual(here)
})

test('an edit sends only what was changed, and clears with empty values', () => {
  const fields = {
    location: 'Mill',
    locationGeo: { name: 'Mill' },
    remark: 'Keys',
    reminderMinutes: 10,
    recurrenceRule: 'FREQ=DAILY',
  }
  const loaded = eventToFormValues(event('e', timed(MONDAY, 23, 24), fields))
  expect(loaded).toMatchObject({ endDate: MONDAY, endMin: 1440 })
  const kept = JSON.parse(JSON.stringify(loaded))
  expect(buildEventPatchFromForm({ ...kept, title: ' New ' }, loaded)).toEqual({ title: 'New' })
  expect(
    buildEventPatchFromForm({ ...loaded, location: '', remark: '', remind: null, recurrenceRule: '' }, loaded),
  ).toEqual({
    location: '',
    locationGeo: null,
    remark: '',
    note: '',
    reminder: null,
    reminderMinutes: null,
    recurrenceRule: '',
  })
})

test('a rule follows its event to another day without counting as changed; a foreign rule is never sent', () => {
  const load = (fields: object) =>
    moveDraftToDay(eventToFormValues(event('e', timed(MONDAY, 9, 10), fields)), '2024-05-07')
  const moved = load({ recurrenceRule: 'FREQ=WEEKLY;BYDAY=MO' })
  expect([moved.recurrenceRule, isRecurrenceChanged(moved)]).toEqual(['FREQ=WEEKLY;BYDAY=TU', false])
  expect(isRecurrenceChanged(setDraftRecurrence(moved, 'FREQ=DAILY'))).toBe(true)
  const foreign = load({ recurrenceRule: 'FREQ=WEEKLY;BYDAY=MO;COUNT=2', recurrenceInSubset: false })
  expect(buildEventDraftFromForm(foreign)).not.toHaveProperty('recurrenceRule')
})

test('typed times', () => {
  const expected = {
    9: 540,
    '930 (+1)': 570,
    '９：３０': 570,
    123: 83,
    '2:30\u202fPM': 870,
    '12am': 0,
    '下午2:30': 870,
    '14.30 Uhr': 870,
    '14 Uhr': 840,
    '14h30': 870,
    '9 heures': 540,
    '9 horas 30': 570,
    '16:30 horas': 990,
    '16 hrs.': 960,
    '2:30 p. m.': 870,
    午後2時半: 870,
    '14时30分': 870,
    晚上12点: 0,
    晚上一点: 60,
    早上8点整: 480,
    中午11点半: 690,
    下午两点钟: 840,
    晚上七点一刻: 1155,
    二十三点零五分: 1385,
    十点四十: 640,
    夜8時: 1200,
    晚7点半: 1170,
    'halb 9': 510,
    'halb 1 Uhr': 750,
    midi: 720,
    Mitternacht: 0,
    '14 mins': null,
    '24:00': null,
    25: null,
    '12:60': null,
  }
  expect(Object.fromEntries(Object.keys(expected).map((text) => [text, parseTypedTime(text, false)]))).toEqual(expected)
  expect(parseTypedTime('24:00', true)).toBe(1440)
})

test.each([
  ['9', 1260],
  ['8:30', 1230],
  ['12', 1440],
  ['7', 420],
  ['9 AM', 540],
  ['09:00', 540],
])('after a start at 7:30 PM, “%s” ends at minute %i', (typed, minute) => {
  expect(parseTypedEnd(typed, 1170)).toBe(minute)
})

test('a start at “2” is in the afternoon, and one at “02:00”, “2 AM” or “7” is not', () => {
  const starts = ['2', '2:30', '02:00', '2 AM', '7'].map((typed) => parseTypedStart(typed, 540))
  expect(starts).toEqual([840, 870, 120, 120, 420])
})

test('in place of 5 PM, “5:30” and “7” are in the afternoon, and “05:30”, “7 AM” or “9” are not', () => {
  const starts = ['5:30', '7', '05:30', '7 AM', '9'].map((typed) => parseTypedStart(typed, 1020))
  expect(starts).toEqual([1050, 1140, 330, 420, 540])
  expect(['5:30', '6', '8'].map((typed) => parseTypedStart(typed, 780))).toEqual([1050, 1080, 480])
})

test('the list of ends runs from the start to the same time on the next day', () => {
  const ends = buildTimeOptions(665, 600)
  expect([ends.length, ends[0]?.value, ends[27]?.label, ends.at(-1)?.value]).toEqual([48, 630, '24:00 (14 hr)', 600])
  expect(ends.filter(({ selected }) => selected)).toMatchObject([{ value: 660 }])
})
