/*
 * Runs captureImage against real child processes whose behaviour is a snippet of script, and
 * checks both the result and the temporary folder. Whatever the outcome, that folder has to be
 * empty afterwards.
 */
import { readdirSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { createScriptedHelper, NEVER_ENDS } from '../scripted-helper.fixture'
import { captureImage } from './capture-image'

/**
 * Eight signature bytes and one more. Nothing after the signature is checked, so this counts as an
 * image.
 */
const PNG = [137, 80, 78, 71, 13, 10, 26, 10, 1]
const labels = { title: 'Photo', instruction: 'Use your phone', chooseDevice: 'Choose', cancel: 'Cancel' }
/**
 * The file argument is source text that the helper evaluates, so 'request.output' is an expression
 * there and not a path.
 */
const writes = (bytes: number[], file = 'request.output') => `fs.writeFileSync(${file}, Buffer.from([${bytes}]))`
const COMPLETE = "send({ kind: 'complete' })"
const failed = { kind: 'failed' }

test.each([
  ['writes a PNG', `${writes(PNG)}; ${COMPLETE}`, { kind: 'image', bytes: Uint8Array.from(PNG) }],
  ['has no camera', "send({ kind: 'unavailable' })", { kind: 'unavailable' }],
  ['writes a JPEG', `${writes([0xff, 0xd8, 0xff])}; ${COMPLETE}`, failed],
  [
    'links to a PNG',
    `${writes(PNG, "request.output + '2'")}; fs.symlinkSync(request.output + '2', request.output); ${COMPLETE}`,
    failed,
  ],
  ['exits with an error', `${writes(PNG)}; ${COMPLETE}; process.exit(1)`, failed],
  ['prints too much', `send('x'.repeat(5000)); ${NEVER_ENDS}`, failed],
])('a helper that %s', async (_, script, expected) => {
  const helper = createScriptedHelper(script)
  expect(await captureImage({ ...helper, labels, signal: new AbortController().signal })).toEqual(expected)
  expect(readdirSync(helper.tempFolder)).toEqual([])
})

test('a cancelled capture leaves no file', async () => {
  const helper = createScriptedHelper(`${writes(PNG)}; ${NEVER_ENDS}`)
  const controller = new AbortController()
  const capturing = captureImage({ ...helper, labels, signal: controller.signal })
  // The two entries are the capture's own folder and the PNG inside it. Aborting earlier could
  // pass without any file to remove.
  await vi.waitFor(() => expect(readdirSync(helper.tempFolder, { recursive: true })).toHaveLength(2), 30_000)
  controller.abort()
  expect([await capturing, readdirSync(helper.tempFolder)]).toEqual([{ kind: 'cancelled' }, []])
})
