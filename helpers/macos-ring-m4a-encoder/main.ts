// Encodes the 16-bit little-endian samples on standard input as AAC in an M4A file, until the input ends:
//   macos-ring-m4a-encoder INPUT_RATE OUTPUT_RATE CHANNELS BIT_RATE OUTPUT
import { spawn } from 'node:child_process'

const [inputRate = '', outputRate = '', channels = '', bitRate = '', output] = process.argv.slice(2)
if (output === undefined) {
  console.error('Usage: macos-ring-m4a-encoder INPUT_RATE OUTPUT_RATE CHANNELS BIT_RATE OUTPUT')
  process.exit(2)
}

process.umask(0o077)
const input = ['-f', 's16le', '-ar', inputRate, '-ac', channels, '-i', 'pipe:0']
// A short filter, as for streamed takes: a recogniser trained on wideband speech fails when the upper band is empty.
const resampling = ['-af', `aresample=${outputRate}:filter_size=1`, '-cutoff', String(Number(outputRate) / 2)]
const encoding = ['-c:a', 'aac', '-b:a', bitRate, '-f', 'ipod', `file:${output}`]
const ffmpeg = spawn('ffmpeg', ['-v', 'error', '-n', ...input, ...resampling, ...encoding], { stdio: 'inherit' })

process.once('SIGTERM', () => ffmpeg.kill('SIGKILL'))
ffmpeg.once('error', (error) => console.error(error.message))
ffmpeg.once('close', (code) => {
  process.exitCode = code === 0 ? 0 : 1
})
