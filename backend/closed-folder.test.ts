import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { type ClosedFolder, isClosedFolder, openClosedFolder } from './closed-folder'

test('a folder keeps its port, serves one server at a time, and is closed to others', ({ onTestFinished }) => {
  const parent = mkdtempSync(path.join(tmpdir(), 'tessaloom-test-'))
  onTestFinished(() => rmSync(parent, { recursive: true }))
  const folder = path.join(parent, 'notes')
  expect(isClosedFolder(folder)).toBe(false)

  const first = openClosedFolder(folder) as ClosedFolder
  expect(statSync(folder).mode & 0o777).toBe(0o700)
  expect(openClosedFolder(folder)).toBeNull()
  first.announce('first', 25_000)
  expect([openClosedFolder(folder), isClosedFolder(folder)]).toEqual(['first', true])
  first.release()

  const second = openClosedFolder(folder) as ClosedFolder
  expect([second.keptPort, second.ports[0], second.mayHaveLeaked]).toEqual([25_000, 25_000, false])
  // Its predecessor's address may be another program's by now.
  expect(openClosedFolder(folder)).toBeNull()
  second.announce('second', 26_000)
  second.release()
  expect((openClosedFolder(folder) as ClosedFolder).keptPort).toBe(25_000)
})

test('a server that ended before the application leaves word of it', ({ onTestFinished }) => {
  const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-test-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const announcement = { port: 25_000, announcement: 'first', startedAt: Date.now() }
  const mayHaveLeaked = (address: object) => {
    writeFileSync(path.join(folder, 'server.json'), JSON.stringify(address))
    const opened = openClosedFolder(folder) as ClosedFolder
    opened.release()
    return opened.mayHaveLeaked
  }
  expect(mayHaveLeaked(announcement)).toBe(true)
  // The machine has been off since.
  expect(mayHaveLeaked({ ...announcement, startedAt: 1 })).toBe(false)
  expect(mayHaveLeaked({ port: 25_000 })).toBe(false)
})

test('damaged files of its own do not keep a folder closed', ({ onTestFinished }) => {
  const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-test-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  writeFileSync(path.join(folder, 'lock'), 'x'.repeat(5000))
  writeFileSync(path.join(folder, 'server.json'), '{"port":999999}')
  const opened = openClosedFolder(folder) as ClosedFolder
  expect(opened.keptPort).toBeNull()
  expect(openClosedFolder(folder)).toBeNull()
  opened.release()
})
