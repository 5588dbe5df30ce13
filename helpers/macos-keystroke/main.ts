// Stands in for the native text helper: reads the active program's selection, pastes text and presses keys.
import { readPrivacy } from '../lib/privacy-file'
import { openDisplay } from '../lib/x11/display'
import { KEYSYM } from '../lib/x11/keyboard'
import { KEEP_CLIPBOARD, keepClipboard } from './clipboard-keeper'
import { createKeySender } from './key-sender'
import { serveTransactions } from './transactions'

const STROKES = new Map([['return', KEYSYM.returnKey]])

async function pressOnce(stroke: string | undefined): Promise<void> {
  const keysym = STROKES.get(stroke ?? '')
  if (keysym === undefined) throw new Error(`No such stroke: ${stroke}. There are: transaction, ${[...STROKES.keys()]}`)
  if (readPrivacy().accessibility !== 'granted') throw new Error(JSON.stringify({ error: 'not-trusted' }))
  const display = await openDisplay()
  await (await createKeySender(display)).press(keysym)
  display.close()
}

async function run(mode: string | undefined): Promise<void> {
  if (mode === 'transaction') await serveTransactions()
  else if (mode === KEEP_CLIPBOARD) await keepClipboard()
  else await pressOnce(mode)
}

run(process.argv[2]).catch((error: Error) => {
  console.error(error.message)
  process.exit(1)
})
