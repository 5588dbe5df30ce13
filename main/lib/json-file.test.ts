import { mkdtemp, readFile, rm, stat, symlink } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { replaceFile, replaceFileSync } from './json-file'

test.each([replaceFile, replaceFileSync])(
  '$name skips an unchanged file and keeps it when a write fails',
  async (replace) => {
    const folder = await mkdtemp(path.join(tmpdir(), 'small-file-'))
    onTestFinished(() => rm(folder, { recursive: true }))
    const file = path.join(folder, 'settings.json')
    await replace(file, 'old')
    const { ino } = await stat(file)
    await replace(file, 'old')
    expect((await stat(file)).ino).toBe(ino)

    await symlink(path.join(folder, 'missing/folder'), `${file}.tmp`)
    await expect(async () => replace(file, 'new')).rejects.toThrow()
    expect(await readFile(file, 'utf8')).toBe('old')
  },
)
