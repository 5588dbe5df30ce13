import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { findSmallCopy } from './small-copy'

const folder = mkdtempSync(path.join(tmpdir(), 'small-copy-'))
afterAll(() => rmSync(folder, { recursive: true, force: true }))

function find(location: string, mimeType: string, isAwaited = true) {
  const { size } = statSync(location)
  const file = { name: 'a', mimeType, size, type: 'image', storedAs: 'a' }
  return findSmallCopy({ location, file }, () => isAwaited)
}

function takePhoto(name: string): string {
  const photo = path.join(folder, name)
  const noise = ['-f', 'lavfi', '-i', 'nullsrc=size=2000x1500,geq=random(1)*255:128:128', '-frames:v', '1']
  execFileSync('ffmpeg', ['-v', 'error', ...noise, '-f', 'mjpeg', photo])
  return photo
}

test('a photograph has a small copy for lists, once one shows it', async () => {
  const photo = takePhoto('photo')
  expect((await find(photo, 'image/jpeg', false)).location).toBe(photo)
  const copy = await find(photo, 'image/jpeg')
  const size = execFileSync('ffprobe', [
    '-v',
    'error',
    '-show_entries',
    'stream=width,height',
    '-of',
    'csv=p=0',
    copy.location,
  ])
  expect([copy.location, copy.file.size, String(size).trim()]).toEqual([
    `${photo}.small`,
    statSync(copy.location).size,
    '426,320',
  ])
  expect(copy.file.size).toBeLessThan(statSync(photo).size / 10)
})

test('nothing is left of a picture that is deleted while its copy is made', async () => {
  const photo = takePhoto('deleted')
  const ofPhoto = () => readdirSync(folder).filter((name) => name.startsWith('deleted'))
  const finding = find(photo, 'image/jpeg')
  await vi.waitFor(() => expect(ofPhoto()).toHaveLength(2), { interval: 1 })
  rmSync(photo)
  await finding
  expect(ofPhoto()).toEqual([])
})

test('a playlist that is named like a picture is not followed', async () => {
  const playlist = path.join(folder, 'playlist')
  writeFileSync(playlist, `ffconcat version 1.0\nfile photo\n${'#\n'.repeat(60_000)}`)
  expect((await find(playlist, 'image/png')).location).toBe(playlist)
})
