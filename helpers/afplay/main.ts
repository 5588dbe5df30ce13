// Stands in for the audio player of macOS: afplay -v VOLUME FILE
import { spawn } from 'node:child_process'

const PULSE_FULL_VOLUME = 65_536

const [, volume = '1', file = ''] = process.argv.slice(2)
const player = spawn('paplay', [`--volume=${Math.round(Number(volume) * PULSE_FULL_VOLUME)}`, file], {
  stdio: ['ignore', 'ignore', 'inherit'],
})
process.on('SIGTERM', () => player.kill('SIGTERM'))
player.on('error', (error) => {
  console.error(error.message)
  process.exitCode = 1
})
player.on('exit', (code) => {
  process.exitCode = code ?? 1
})
