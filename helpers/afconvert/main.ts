// Stands in for the audio converter of macOS: afconvert -f m4af -d aac INPUT OUTPUT
import { spawnSync } from 'node:child_process'

const [input, output] = process.argv.slice(-2)
const { status, error } = spawnSync(
  'ffmpeg',
  ['-v', 'error', '-nostdin', '-y', '-i', input ?? '', '-c:a', 'aac', '-f', 'ipod', output ?? ''],
  { stdio: ['ignore', 'ignore', 'inherit'] },
)
if (error) console.error(error.message)
process.exitCode = status ?? 1
