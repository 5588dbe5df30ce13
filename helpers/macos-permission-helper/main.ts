// Stands in for the native helper: reports the application's permissions from a fresh process.
import { type Privacy, readPrivacy } from '../lib/privacy-file'

const VALUES: Readonly<Record<Privacy['bluetooth'], string>> = {
  granted: 'granted',
  denied: 'denied',
  undetermined: 'not-determined',
}

if (process.argv[2] !== 'read') {
  process.stderr.write('usage: macos-permission-helper read\n')
  process.exit(2)
}

const { accessibility, bluetooth } = readPrivacy()
process.stdout.write(`${JSON.stringify({ accessibility: VALUES[accessibility], bluetooth: VALUES[bluetooth] })}\n`)
