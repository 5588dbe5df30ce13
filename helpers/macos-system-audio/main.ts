// Stands in for the native system-audio tap: writes what the default output plays to stdout, as 16 kHz mono samples.
import { readPrivacy } from '../lib/privacy-file'
import { startTake } from '../macos-audio-recorder/take'

function fail(message: string): void {
  process.stderr.write(`${message}\n`, () => process.exit(1))
}

function capture(): void {
  let isReady = false
  const take = startTake('@DEFAULT_MONITOR@', {
    onAudio(pcm) {
      if (!isReady) process.stderr.write('ready\n')
      isReady = true
      process.stdout.write(pcm)
    },
    onFailure: fail,
  })
  const shutDown = () => void take.stop().then(() => process.exit(0))
  process.on('SIGTERM', shutDown)
  process.stdout.on('error', shutDown)
  process.stdin.on('end', shutDown).resume()
}

if (readPrivacy().systemAudio === 'denied') fail('permission denied')
else capture()
