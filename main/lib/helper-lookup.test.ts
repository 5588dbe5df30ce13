import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createHelperLookup } from './helper-lookup'
import type { Os } from './host-platform'

let root = ''
beforeEach(() => {
  root = mkdtempSync(path.join(tmpdir(), 'helper-lookup-'))
})
afterEach(() => rmSync(root, { recursive: true }))

function place(...parts: string[]): string {
  const file = path.join(root, ...parts)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, '')
  return file
}

function lookup(platform: { os: Os; isPackaged: boolean }) {
  const warnings: unknown[] = []
  const note = (_scope: string, message: string, data?: object) => warnings.push({ message, ...data })
  const helpers = createHelperLookup({
    platform: { nativeOs: 'linux', osVersion: '', ...platform },
    appPath: path.join(root, 'app', 'app.asar'),
    workingDirectory: path.join(root, 'work'),
    log: { info: note, warn: note, error: note },
  })
  return { helpers, warnings }
}

test('a packaged build loads helpers only from its own files', () => {
  place('work', 'out', 'resources', 'bin', 'recorder')
  const { helpers, warnings } = lookup({ os: 'mac', isPackaged: true })
  expect(helpers.resolveDarwinHelperBinaryPath('recorder')).toBeNull()
  expect(warnings).toHaveLength(1)
  const own = place('app', 'app.asar.unpacked', 'resources', 'bin', 'recorder')
  expect(helpers.resolveDarwinHelperBinaryPath('recorder')).toBe(own)
})

test('a development run finds helpers and system tools below the working directory', () => {
  const { helpers } = lookup({ os: 'mac', isPackaged: false })
  expect(helpers.resolveSystemTool('afplay', '/usr/bin/afplay')).toBe('/usr/bin/afplay')
  const built = place('work', 'out', 'resources', 'bin', 'afplay')
  expect(helpers.resolveSystemTool('afplay', '/usr/bin/afplay')).toBe(built)
  const native = place('work', 'resources', 'bin', 'afplay')
  expect(helpers.resolveDarwinHelperBinaryPath('afplay')).toBe(native)
})

test('finds no helpers on other systems, without failing', () => {
  place('work', 'out', 'resources', 'bin', 'recorder')
  const { helpers, warnings } = lookup({ os: 'linux', isPackaged: false })
  expect(helpers.resolveDarwinHelperBinaryPath('recorder')).toBeNull()
  expect(warnings).toEqual([])
})
