import { z } from 'zod'
import type { MainLogger } from '#main/lib/logger'
import type { SttConfig } from '../ports/recording-services'

type ConfigOf<Provider extends SttConfig['provider']> = Extract<SttConfig, { provider: Provider }>

export interface CloudSpeechOptions {
  readonly elevenLabsUrl: string
  readonly dashScopeUrl: string
  readonly log: MainLogger
  readonly fetch: typeof fetch
}

/** Returns the service's text unvalidated; the caller checks it. */
export async function transcribeWithElevenLabs(
  pcm: Uint8Array,
  config: ConfigOf<'elevenlabs'>,
  { elevenLabsUrl, fetch }: CloudSpeechOptions,
  signal?: AbortSignal,
): Promise<unknown> {
  const form = new FormData()
  const audio = new Blob([pcm as Uint8Array<ArrayBuffer>], { type: 'audio/L16;rate=16000;channels=1' })
  form.append('file', audio, 'recording.pcm')
  form.append('model_id', config.modelId ?? 'scribe_v2')
  // Both services detect the language when none is named.
  if (config.languageCode !== 'auto') form.append('language_code', config.languageCode || 'en')
  form.append('file_format', 'pcm_s16le_16')
  form.append('num_speakers', '1')
  form.append('tag_audio_events', 'false')
  form.append('timestamps_granularity', 'none')
  const response = await fetch(new URL('v1/speech-to-text', elevenLabsUrl), {
    method: 'POST',
    headers: { 'xi-api-key': config.apiKey },
    body: form,
    signal,
  })
  if (!response.ok) throw new Error(`ElevenLabs request failed (${response.status})`)
  return z.object({ text: z.unknown().optional() }).safeParse(await response.json()).data?.text
}

const qwenReplySchema = z.object({
  choices: z.tuple([z.object({ message: z.object({ content: z.string() }) })], z.unknown()),
})

export async function transcribeWithQwen(
  pcm: Uint8Array,
  { apiKey, language, enableItn }: ConfigOf<'qwen'>,
  { dashScopeUrl, log, fetch }: CloudSpeechOptions,
  signal?: AbortSignal,
): Promise<string> {
  const base64 = Buffer.from(pcm.buffer, pcm.byteOffset, pcm.byteLength).toString('base64')
  const audio = { type: 'input_audio', input_audio: { data: `data:audio/L16;rate=16000;base64,${base64}` } }
  const facts = { bufferBytes: pcm.length, base64Length: base64.length, language, enableItn }
  log.info('voice-input', 'qwen asr request', facts)
  const response = await fetch(new URL('compatible-mode/v1/chat/completions', dashScopeUrl), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${apiKey}` },
    body: JSON.stringify({
      model: 'qwen3-asr-flash',
      messages: [{ role: 'user', content: [audio] }],
      stream: false,
      asr_options: { enable_itn: enableItn, ...(language !== 'auto' && { language }) },
    }),
    signal,
  })
  const { status, ok } = response
  log.info('voice-input', 'qwen asr response', { status, ok })
  if (!ok) {
    log.error('voice-input', 'qwen asr error response', { status })
    throw new Error(`Qwen ASR request failed (${status})`)
  }
  const reply = qwenReplySchema.safeParse(await response.json()).data
  if (reply === undefined) {
    log.error('voice-input', 'qwen asr unexpected response format')
    throw new Error('Qwen ASR returned unexpected response format')
  }
  const text = reply.choices[0].message.content
  log.info('voice-input', 'qwen asr transcribed', { textLength: text.length })
  return text
}
