// Resumes a recording and writes until it is killed. Prints the number of frames after each flush.
import { frameBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { unwrapVaultResult as need } from '#shared/recording-domain/storage/vault-result'
import { createVaultDisk } from './disk/vault-disk'
import { openPcmWriter } from './ports/pcm-writer'
import { createVaultStore } from './store/vault-store'

const [, , rootDir = '', recordingId = ''] = process.argv
const FRAME_BYTES = frameBytes(2)

const disk = createVaultDisk({ rootDir, warn() {}, onSecurityViolation() {} })
const store = createVaultStore(disk)
process.stdout.write('0\n')
need(
  await store.initPcm({ recordingId, channels: 2, createdAtMs: 1, owner: { account: 'uid-ida', environment: 'test' } }),
)
const resume = need(await store.repairPcmTail(recordingId))
const writer = await openPcmWriter(disk, recordingId, { channels: 2, resume })

for (let frame = Math.floor(resume.alignedPayloadBytes / FRAME_BYTES); ; frame += 1) {
  const bytes = new Uint8Array(FRAME_BYTES).fill(frame + 1)
  // The first write ends inside a sample, like one that was cut short.
  need(await writer.writeAt(frame * FRAME_BYTES, bytes.subarray(0, 1001)))
  need(await writer.writeAt(frame * FRAME_BYTES, bytes))
  need(await writer.sync())
  process.stdout.write(`${frame + 1}\n`)
  need(await store.writeMeta(recordingId, { kind: 'manifest' }, JSON.stringify({ totalFrames: frame + 1 })))
}
