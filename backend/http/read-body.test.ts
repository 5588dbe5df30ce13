import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { Readable } from 'node:stream'
import { expect, test } from 'vitest'
import { readForm } from './read-body'

const headers = { 'content-type': 'multipart/form-data; boundary=b' }
const part = (name: string, content: string) =>
  `--b\r\ncontent-disposition: form-data; name="${name}"; filename="f"\r\n\r\n${content}\r\n`

test.each([
  { fault: 'is too large', body: `${part('file', 'x'.repeat(11))}--b--\r\n`, reason: 'larger than 10 bytes' },
  { fault: 'comes twice', body: `${part('file', 'x')}${part('file', 'y')}--b--\r\n`, reason: 'unexpected file' },
  { fault: 'breaks off', body: part('file', 'x'), reason: 'end of form' },
])('a file that $fault is refused and leaves nothing behind', async ({ body, reason }) => {
  const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-test-'))
  const { signal } = new AbortController()
  const form = readForm(Readable.from([Buffer.from(body)]), { headers, folder, maxFileBytes: 10, signal })
  await expect(form).rejects.toThrow(reason)
  expect(readdirSync(folder)).toEqual([])
  rmSync(folder, { recursive: true })
})
