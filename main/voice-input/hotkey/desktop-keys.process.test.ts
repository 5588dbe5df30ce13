import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createDesktopKeys } from './desktop-keys'

const waitFor = (check: () => void) => vi.waitFor(check, 5000)

test('the keys go to the next application that still wants them, and the others learn who has them', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'keys-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const known: Record<string, string> = {}

  async function start(name: string, holder: string) {
    const log = { info() {}, warn: vi.fn(), error() {} }
    const keys = createDesktopKeys({ file: path.join(folder, 'keys'), name, log })
    onTestFinished(keys.release)
    const take = () =>
      keys.take({
        onFree: () => (known[name] = name),
        onTaken: (other) => (known[name] = other),
      })
    take()
    await waitFor(() => expect(known[name]).toBe(holder))
    return { release: keys.release, take }
  }

  const first = await start('first', 'first')
  const second = await start('second', 'first')
  await start('third', 'first')
  second.release()
  // The key listener starts again.
  known.first = ''
  first.take()
  expect(known.first).toBe('first')

  first.release()
  await waitFor(() => expect(known.third).toBe('third'))
  second.take()
  first.take()
  await waitFor(() => expect(known).toEqual({ first: 'third', second: 'third', third: 'third' }))
})
