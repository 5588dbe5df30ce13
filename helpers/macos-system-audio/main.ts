// Stands in for the native system-audio tap: writes what the default output plays to stdout, as 16 kHz mono samples.
import { readPrivacy } from '../lib/privacy-file'
import { followDefaultDevices } from '../macos-audio-recorder/inputs'
import { startTake, type TakeListener } from '../macos-audio-recorder/take'

/** Half of the 200 ms chunks in which the core passes the audio on. */
const BLOCK_MS = 100

function fail(message: string): void {
  process.stderr.write(`${message}\n`, () => process.exit(1))
}

function capture(): void {
  let isReady = false
  const listener: TakeListener = {
    onAudio(pcm) {
      if (!isReady) process.stderr.write('ready\n')
      isReady = true
      process.stdout.write(pcm)
    },
    onFailure: fail,
  }
  const start = () => startTake('@DEFAULT_MONITOR@', listener, { blockMs: BLOCK_MS })
  let take = start()
  let restart: Promise<void> | null = null
  // The sound server moves a recording when devices come and go: to a monitor, or to a microphone.
  const stopFollowing = followDefaultDevices(() => {
    restart ??= take.stop().then(() => {
      restart = null
      take = start()
    })
  })

  async function shutDown(): Promise<void> {
    stopFollowing()
    await restart
    await take.stop()
    process.exit(0)
  }
  process.on('SIGTERM', shutDown)
  process.stdout.on('error', shutDown)
  process.stdin.on('end', shutDown).resume()
}

if (readPrivacy().systemAudio === 'denied') fail('permission denied')
else capture()
