// Stands in for the audio converter of macOS:
//   afconvert -f m4af -d aac INPUT OUTPUT
//   afconvert -f WAVE -d LEI16@16000 -c CHANNELS [--mix] INPUT OUTPUT
import { spawnSync } from 'node:child_process'

const args = process.argv.slice(2)
const [input, output] = args.slice(-2)
const channels = args[args.indexOf('-c') + 1] ?? ''
const form = args.includes('WAVE')
  ? ['-c:a', 'pcm_s16le', '-ar', '16000', '-ac', channels, '-f', 'wav']
  : ['-c:a', 'aac', '-f', 'ipod']
const { status, error } = spawnSync(
  'ffmpeg',
  ['-v', 'error', '-nostdin', '-y', '-i', input ?? '', ...form, output ?? ''],
  { stdio: ['ignore', 'ignore', 'inherit'] },
)
if (error) console.error(error.message)
process.exitCode = status ?? 1
