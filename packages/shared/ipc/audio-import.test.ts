import { expect, test } from 'vitest'
import { audioImportRequests } from './audio-import'
import { platformChannels } from './channels'

const { args } = audioImportRequests[platformChannels.audioImport.upload]
const id = '3f1c9a52-7d5e-4b0f-9a51-0c6f1f5b8d21'
const upload = { taskId: id, artifactId: id, token: 'secret', apiBaseUrl: 'https://api.example/' }

test.each([
  [{ 'x-language': 'de' }, true],
  [{ 'x-language': 'de\r\ncookie: mine' }, false],
  [{ cookie: 'mine' }, false],
])('an upload with the headers %j: %s', (headers, isTaken) => {
  expect(args.safeParse([{ ...upload, headers }]).success).toBe(isTaken)
})
