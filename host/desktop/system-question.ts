import { spawn } from 'node:child_process'

/** Exit codes below this one are the program's own. */
const FIRST_CODE = 100
/** Its own choice cuts the second paragraph off. */
const SIZE = '440x170'

/** Asks in a window of the system's instead of in one of our pages. Resolves with the index of the button, if any. */
export function askSystem(message: string, detail: string, buttons: readonly string[]): Promise<number | undefined> {
  // The program takes commas and colons for its own.
  const labels = buttons.map((label, index) => `${label.replace(/[,:]/g, ' ')}:${FIRST_CODE + index}`)
  const look = ['-center', '-ontop', '-wrap', '-geometry', SIZE, '-encoding', 'UTF-8']
  const args = [...look, '-title', message, '-buttons', labels.join(','), '-file', '-']
  return new Promise((resolve) => {
    const child = spawn('gxmessage', args, { stdio: ['pipe', 'ignore', 'ignore'] })
    // Nobody is left to hear the answer.
    const close = () => child.kill()
    process.once('exit', close)
    function finish(button?: number): void {
      process.off('exit', close)
      resolve(button)
    }
    child.once('error', () => finish())
    child.once('exit', (code) => finish(code !== null && code >= FIRST_CODE ? code - FIRST_CODE : undefined))
    // The program may be missing, or gone at once.
    child.stdin.on('error', () => {})
    child.stdin.end([message, detail].filter(Boolean).join('\n\n'))
  })
}
