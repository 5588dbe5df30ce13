/*
 * Drives `startHelperProcess` with real child processes, mostly short scripts passed to the
 * current Node executable, and compares the ordered log of callbacks with an expected list. The
 * process tests wait for the exit or error callback before they check that log. The line splitter
 * is also tested directly, without a process.
 */
import { expect, test } from 'vitest'
import { consumeBufferedUtf8Lines } from './child-process-ipc'
import { type HelperProcess, startHelperProcess } from './helper-process'

interface Run {
  readonly heard: string[]
  readonly helper: HelperProcess
  readonly ended: Promise<void>
}

/** Runs a small script as a helper and records everything it reports. */
function run(script: string, maxPendingLength?: number): Run {
  const heard: string[] = []
  let helper: HelperProcess | undefined
  // The executor runs synchronously, so `helper` is assigned before `run` returns and the cast
  // there holds.
  const ended = new Promise<void>((resolve) => {
    helper = startHelperProcess({
      path: process.execPath,
      args: ['-e', script],
      maxPendingLength,
      onLine: (line) => heard.push(line),
      onOverflow: () => {
        heard.push('overflow')
        helper?.kill('SIGKILL')
      },
      onInputError: (error) => heard.push(`input: ${error.message}`),
      onError: (error) => {
        heard.push(`error: ${error.message}`)
        resolve()
      },
      onExit: ({ code, signal }) => {
        heard.push(`exit ${code ?? signal}`)
        resolve()
      },
    })
  })
  return { heard, helper: helper as HelperProcess, ended }
}

test('lines end with LF or CR LF, are trimmed, and the rest waits for the next chunk', () => {
  // The pending 'a' joins 'b' to give 'ab', the empty line is dropped, and 'e' has no line end
  // yet, so it stays in the buffer.
  expect(consumeBufferedUtf8Lines('a', 'b\r\nc\n\n  d  \ne')).toEqual({ lines: ['ab', 'c', 'd'], nextBuffer: 'e' })
  // A CR without an LF does not end a line.
  expect(consumeBufferedUtf8Lines('', 'x\ry\n')).toEqual({ lines: ['x\ry'], nextBuffer: '' })
})

test('a command reaches the helper, and its last output arrives before its exit', async () => {
  const { heard, helper, ended } = run(
    `process.stdin.once('data', (line) => { process.stdout.write(line + 'last\\n'); process.exitCode = 3; process.stdin.destroy() })`,
  )
  expect(helper.write({ type: 'grüße' })).toBe(true)
  await ended
  expect(heard).toEqual(['{"type":"grüße"}', 'last', 'exit 3'])
  // After the exit the input is no longer writable, so the command is refused with false instead
  // of an exception.
  expect(helper.write({ type: 'late' })).toBe(false)
})

test('stops reading at an overlong line', async () => {
  // The script never writes a line end, so the unfinished line grows until it exceeds 20,000
  // characters. Only the SIGKILL from the overflow handler ends it.
  const { heard, ended } = run(`const more = () => process.stdout.write('x'.repeat(5000), more); more()`, 20_000)
  await ended
  expect(heard).toEqual(['overflow', 'exit SIGKILL'])
})

test('commands to a helper that closed its input do no harm', async () => {
  const { heard, helper, ended } = run(`process.stdin.destroy(); console.log('deaf'); setInterval(() => {}, 1000)`)
  // 'deaf' is printed after the script has destroyed its input, so the writes below are sure to
  // meet a closed pipe.
  while (heard.length === 0) await new Promise((resolve) => setImmediate(resolve))
  for (let count = 0; count < 3; count += 1) helper.write({ type: 'ping' })
  helper.kill('SIGTERM')
  await ended
  expect(heard).toEqual(['deaf', 'exit SIGTERM'])
})

test('a program that cannot be started is reported once, as an error', async () => {
  const heard: string[] = []
  await new Promise<void>((resolve) => {
    const report = (what: string) => () => {
      heard.push(what)
      // Resolving in a later turn leaves a second report the chance to reach the list before it is
      // checked.
      setImmediate(resolve)
    }
    startHelperProcess({
      path: '/nowhere/helper',
      onLine: report('line'),
      onOverflow: report('overflow'),
      onInputError: report('input'),
      onError: report('error'),
      onExit: report('exit'),
    })
  })
  expect(heard).toEqual(['error'])
})
