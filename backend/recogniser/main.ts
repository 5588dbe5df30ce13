// Recognises speech with a neural model, in a process of its own: a damaged model or file can end it, and decoding takes
// whole seconds of several cores. backend/speech/resident-recogniser.ts starts it with the model's folder.
import { createDecoder, createVoiceDetector } from './decoder'
import type { RecogniserEvent, RecogniserRequest } from './protocol'
import { createTake } from './take'

const [modelFolder = ''] = process.argv.slice(2)
const takes = new Map<number, ReturnType<typeof createTake>>()

function send(event: RecogniserEvent): void {
  if (event.type === 'end') takes.delete(event.take)
  process.send?.(event)
}

const decoder = createDecoder(modelFolder)

process.on('message', (request: RecogniserRequest) => {
  const { take } = request
  switch (request.type) {
    case 'open': {
      const isSpeech = createVoiceDetector(modelFolder)
      takes.set(take, createTake({ ...request, decoder, isSpeech, send }))
      break
    }
    case 'audio':
      takes.get(take)?.hear(request.pcm)
      break
    case 'end':
      takes.get(take)?.end()
      break
    case 'cancel':
      takes.get(take)?.cancel()
      takes.delete(take)
      break
  }
})
// A decoding that is under way would hold up an ordinary exit.
process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'))

// The first decoding is slow, so nobody should wait for it.
decoder
  .decode({ samples: new Float32Array(16_000), language: 'en', script: 'Hans', purpose: 'dictation' })
  .then(() => send({ type: 'ready' }))
  .catch((error: unknown) => {
    console.error(error)
    process.exit(1)
  })
