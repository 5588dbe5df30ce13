/*
 * Drives the controller against fake requests and checks two things: the outcome with its status
 * text, and the log of requests in order. The log proves what the text cannot, namely that
 * finished uploads are not repeated and that nothing is sent after a cancel. Failures and stalls
 * are set up by naming the request they should hit.
 */
import { expect, test, vi } from 'vitest'
import { createFakeRequests, filesNamed, NO_LIMITS } from '../uploads/fake-requests.fixture'
import { createBoardsDropController } from './boards-drop-controller'
import { boardsDropStatusText, deriveBoardsDropOutcome } from './boards-drop-session'

function setUp() {
  const backend = createFakeRequests()
  const controller = createBoardsDropController({ loadRequests: backend.loadRequests, getLimits: () => NO_LIMITS })
  // Polls, because the controller works on after `start` or `retry` has returned. Outcome and text
  // are compared together.
  const shows = (expected: string) =>
    vi.waitFor(() => {
      const session = controller.session.get()
      expect(session && `${deriveBoardsDropOutcome(session).outcome}: ${boardsDropStatusText(session)}`).toBe(expected)
    })
  return { ...backend, controller, shows }
}

test('failures stop the session; a retry sends only what failed, and continuing leaves the rest out', async () => {
  const { controller, log, fail, shows } = setUp()
  fail('upload b')
  fail('create a,b')
  controller.start(filesNamed('a', 'b', 'clip.mp4'))
  await shows('partial: Uploaded: 1. Failed: 2.')
  // Has no effect while the session awaits a decision; the retry after it would otherwise find no
  // session.
  controller.dismiss()
  controller.retry()
  // The video stays failed, since it was rejected before any upload. Only "b" is sent again.
  await shows('partial: Uploaded: 2. Failed: 1.')
  controller.continueCreate()
  await shows('failure: Uploaded: 2. Failed: 1.')
  controller.continueCreate()
  await shows('partial: Note created with 2 files')
  expect(log).toEqual(['upload a', 'upload b', 'upload b', 'create a,b', 'create a,b'])
  // Discarding applies to a waiting session only, so the settled one stays.
  controller.discard()
  expect(controller.session.get()).not.toBeNull()
})

test('several audio files become a note each', async () => {
  const { controller, log, fail, shows } = setUp()
  fail('create a.mp3')
  controller.start(filesNamed('a.mp3', 'b.wav'))
  await shows('partial: Notes created: 1. Failed: 1.')
  // The upload of "a.mp3" is kept, so the retry consists of its creation alone.
  controller.retry()
  await shows('success: Notes created: 2. Failed: 0.')
  expect(log).toEqual(['upload a.mp3', 'create a.mp3', 'upload b.wav', 'create b.wav', 'create a.mp3'])
})

test('damaged audio holds nothing up, since the other notes are already there', async () => {
  const { loadRequests, controller, fail, shows } = setUp()
  // Makes each failure final. With nothing to retry the session settles by itself, which is why
  // `dismiss` can close it.
  Object.assign(await loadRequests(), { explain: () => ({ error: 'Damaged', retryable: false }) })
  fail('upload a.mp3')
  controller.start(filesNamed('a.mp3', 'b.wav'))
  await shows('partial: Notes created: 1. Failed: 1.')
  controller.dismiss()
  expect(controller.session.get()).toBeNull()
})

test('a new note whose creation was interrupted is created by the next controller', async () => {
  const first = setUp()
  first.stall('create a')
  first.controller.start(filesNamed('a'))
  await vi.waitFor(() => expect(first.log).toContain('create a'))
  // Closing during the creation hands over a session whose upload is done, so the next controller
  // logs no upload.
  const left = first.controller.close()
  const next = setUp()
  if (left !== null) next.controller.takeOver(left)
  await next.shows('success: Note created')
  expect(next.log).toEqual(['create a'])
})

test('only a note that was left without its files goes to the trash', async () => {
  const { controller, log, fail, shows } = setUp()
  fail('create a')
  controller.start(filesNamed('a'))
  await shows('failure: The files are uploaded. Choose “Continue” to create the note.')
  controller.continueCreate()
  await shows('success: Note created')
  // The first note was completed on the second attempt, so closing must not send it to the trash.
  // The single "discard 1" below belongs to the later drop.
  controller.dismiss()

  fail('create a.mp3')
  controller.start(filesNamed('a.mp3', 'b.wav'))
  await shows('partial: Notes created: 1. Failed: 1.')
  controller.discard()
  await vi.waitFor(() => expect(log.filter((line) => line.startsWith('discard'))).toEqual(['discard 1']))
})

// An interrupted upload surely made no note, but an interrupted creation may have, so the two end
// differently.
test.each([
  ['upload a', 'cancelled: Stopped. The remaining files were not added.'],
  ['create a,b', 'failure: The note was not completed'],
])('a cancel during "%s" ends in "%s"', async (step, expected) => {
  const { controller, log, stall, shows } = setUp()
  stall(step)
  controller.start(filesNamed('a', 'b'))
  await vi.waitFor(() => expect(log).toContain(step))
  controller.cancel()
  await shows(expected)
  expect(log.at(-1)).toBe(step)
})
