import { execSync } from 'node:child_process'
import { readFileSync, readdirSync, writeFileSync, rmSync } from 'node:fs'
import { expect, test } from 'vitest'
import { HEADER, ID, OWNER, startVault } from './vault-test-rig'
test('samples', async () => {
  const { page, storePcm, fileOf } = await startVault()
  await storePcm([])
  for (const name of readdirSync('../shared/samples/audio')) {
    const src = `../shared/samples/audio/${name}`
    await page.openTranscodePort({ recordingId: ID, destination: { kind: 'recording-m4a' } })
    const port = page.takePort()
    await port.ask({ type: 'writeOut', offset: 0, buffer: readFileSync(src) })
    const r: any = await port.ask({ type: 'finalize', fastStartRelocate: true })
    const out = readFileSync(fileOf('audio.m4a'))
    const md5 = (f: string) => execSync(`ffmpeg -v error -i ${f} -map 0 -f md5 -`).toString().trim()
    console.log(name, r.fastStartRelocated, r.fastStartRelocated ? [md5(src) === md5(fileOf('audio.m4a')), out.indexOf('moov') < out.indexOf('mdat')] : ['same', out.equals(readFileSync(src))])
  }
})
test('real full disk', async () => {
  const rootDir = '/tmp/team/vault/small/recordings'
  const { page } = await startVault({ rootDir, getDefaultDirectory: () => '/tmp/team/vault/small' })
  const log = (n: string, v: unknown) => console.log(n, JSON.stringify(v))
  await page.initPcm(HEADER); await page.writeMeta(ID, { kind: 'manifest' }, 'good')
  await page.openPcmPort(ID, { channels: 1 })
  const port = page.takePort(); port.setMaxListeners(0)
  let offset = 0, r: any
  for (;; offset += 640000) { r = await port.ask({ type: 'write', offset, buffer: new Uint8Array(640000).fill(7) }); if (r.type === 'error') break }
  log('write', [offset, r])
  log('meta', await page.writeMeta(ID, { kind: 'manifest' }, 'new'))
  log('init', await page.initPcm({ ...HEADER, recordingId: ID.replace(/1$/, '2') }))
  log('asset', await page.writeAsset(ID, ID.slice(6), new Uint8Array(10)))
  log('export', await page.exportAudioToDisk({ exportId: 'e', recordingId: ID, owner: OWNER, kind: 'pcm-as-wav', suggestedFileName: 'a' }))
  log('after', [await page.readMeta(ID, { kind: 'manifest' }), await port.ask({ type: 'close' }), await page.repairPcmTail(ID), readdirSync('/tmp/team/vault/small', { recursive: true })])
})
