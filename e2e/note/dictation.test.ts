import { expect, onTestFinished, test } from 'vitest'
import { openVoiceDesktop } from '../lib/voice-desktop'
import { editor, openNewNote } from './note-page'

test('a dictation arrives at the caret', async () => {
  const voice = await openVoiceDesktop()
  onTestFinished(voice.close)
  const { main, backend } = voice
  await backend.control({ do: 'speech', text: 'Spoken words.' })
  await openNewNote(main)
  await voice.click(editor(main))
  await main.keyboard.type('Before. After.')
  for (const _ of ' After.') await main.keyboard.press('ArrowLeft')

  await voice.pressFn()
  await voice.speak()
  await voice.releaseFn()

  await expect
    .poll(() => editor(main).innerText(), { timeout: 30_000 })
    .toMatch(/^Before\.\s?Spoken words\.\s+After\.$/)
  await expect.poll(async () => JSON.stringify(await backend.calls('/note/memo/'))).toContain('Spoken words')
})
