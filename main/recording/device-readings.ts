import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { z } from 'zod'
import type { Core } from '#main/lib/core'
import { type AudioInputDeviceMetadata, audioInputDeviceMetadataSchema } from '#shared/ipc/recording-capture'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'

type Host = Pick<Core, 'platform' | 'helpers' | 'reporter'>

const RECORDER = 'macos-audio-recorder'
const LIST_BYTES = 256 * 1024

const clockSchema = z.object({
  type: z.literal('capture_clock'),
  clock: z.literal('mac-absolute'),
  timestampUs: z.int().nonnegative(),
})
const deviceListSchema = z.object({ type: z.literal('device_list'), devices: z.array(audioInputDeviceMetadataSchema) })
const runFailureSchema = z.object({ code: z.unknown().optional(), signal: z.string().nullish() }).catch({})

async function run(executable: string, args: string[], maxBuffer: number): Promise<string> {
  return (await promisify(execFile)(executable, args, { timeout: 1000, killSignal: 'SIGKILL', maxBuffer })).stdout
}

/** Microseconds on the clock that stamps captured audio. */
export async function readCaptureTime({ platform, helpers }: Host): Promise<number | null> {
  if (platform.os !== 'mac') return null
  const recorder = helpers.resolveDarwinHelperBinaryPath(RECORDER)
  if (recorder === null) throw new Error('Capture clock helper unavailable')
  const output = await run(recorder, ['--capture-clock'], 1024).catch(() => null)
  if (output === null) throw new Error('Capture clock query failed')
  const reading = parseJsonAs(clockSchema, output)
  if (reading === null) throw new Error('Capture clock response invalid')
  return reading.timestampUs
}

function metadataFailureReason(error: unknown): string {
  const { code, signal } = runFailureSchema.parse(error)
  if (code === 'ENOENT') return 'helper-missing'
  if (code === 'ERR_CHILD_PROCESS_STDIO_MAXBUFFER') return 'helper-output-limit'
  if (signal) return signal === 'SIGKILL' ? 'helper-timeout' : 'helper-signal'
  return typeof code === 'number' ? 'helper-exit' : 'helper-start-failed'
}

export async function getAudioInputDeviceMetadata(host: Host): Promise<AudioInputDeviceMetadata[] | null> {
  if (host.platform.os !== 'mac') return null
  const startedAt = performance.now()
  function fail(reason: string): null {
    host.reporter.reportDesktopWarning('Microphone metadata query failed', {
      kind: 'ipc',
      key: ['microphone-metadata', reason],
      extra: { reason, elapsedMs: Math.round(performance.now() - startedAt) },
    })
    return null
  }
  const recorder = host.helpers.resolveDarwinHelperBinaryPath(RECORDER)
  if (recorder === null) return fail('helper-missing')
  return run(recorder, ['--list-devices'], LIST_BYTES).then(
    (output) => parseJsonAs(deviceListSchema, output)?.devices ?? fail('helper-protocol'),
    (error: unknown) => fail(metadataFailureReason(error)),
  )
}

export async function isLaptopLidClosed({ platform, helpers }: Host): Promise<boolean | null> {
  if (platform.os !== 'mac') return null
  const tool = helpers.resolveSystemTool('ioreg', '/usr/sbin/ioreg')
  const output = await run(tool, ['-r', '-k', 'AppleClamshellState', '-d', '1'], LIST_BYTES).catch(() => '')
  const state = /"AppleClamshellState"\s*=\s*(Yes|No)\b/.exec(output)?.[1]
  return state === undefined ? null : state === 'Yes'
}
