import { expect, onTestFinished, test, vi } from 'vitest'
import { createLanguageModel } from '../model/language-model'
import { startModelServer } from '../model/model-server.fixture'
import type { ChannelSegment } from './channel-captioner'
import { createCaptionTranslator } from './translate-captions'

test('captions get their translations in order, and one that fails stays as it was spoken', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const server = await startModelServer((text) => (text.includes('gate') ? { status: 500 } : text.toUpperCase()))
  onTestFinished(server.close)
  const sent: (string | undefined)[] = []
  const translator = createCaptionTranslator({
    model: createLanguageModel({ url: server.url, model: 'small' }),
    send: ({ segmentId, translateLang, translateText }) => sent.push(`${segmentId} ${translateLang} ${translateText}`),
  })
  const add = (segmentId: string, text: string, language = 'de') => {
    const segment: ChannelSegment = { segmentId, revision: 1, state: 'final', text, startMs: 0 }
    translator.add(segment, language)
  }
  add('1', 'the gate')
  add('2', 'the wheel')
  add('3', 'the pond')
  add('4', 'the moon', 'fr')
  await translator.finish()
  expect(sent).toEqual(['2 de THE WHEEL', '3 de THE POND', '4 fr THE MOON'])
})
