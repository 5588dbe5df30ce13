import { expect, test } from 'vitest'
import { createSttConfigSource } from './stt-config'

const settings = (sttProvider: string, sttLanguage = 'zho') => ({ sttProvider, sttLanguage })
const keys = { TESSALOOM_ELEVENLABS_API_KEY: ' e ', TESSALOOM_DASHSCOPE_API_KEY: 'd' }

test.each([
  { env: {}, chosen: settings('backend'), config: null, readiness: 'configured' },
  { env: {}, chosen: settings('unknown'), config: null, readiness: 'configured' },
  { env: {}, chosen: settings('apple_speech'), config: { provider: 'apple_speech' }, readiness: 'configured' },
  { env: {}, chosen: settings('qwen'), config: null, readiness: 'missing_credentials' },
  {
    env: { TESSALOOM_DASHSCOPE_API_KEY: '  ' },
    chosen: settings('qwen'),
    config: null,
    readiness: 'missing_credentials',
  },
  {
    env: keys,
    chosen: settings('qwen', 'ZHO'),
    config: { provider: 'qwen', apiKey: 'd', language: 'zh', enableItn: true },
    readiness: 'configured',
  },
  {
    env: { ...keys, TESSALOOM_STT_PROVIDER: 'nobody', TESSALOOM_STT_MODEL: 'scribe_v9' },
    chosen: settings('', 'eng'),
    config: { provider: 'elevenlabs', apiKey: 'e', languageCode: 'eng' },
    readiness: 'configured',
  },
])('$chosen with $env gives $config', ({ env, chosen, config, readiness }) => {
  const source = createSttConfigSource(env)
  expect(source.readSttConfig(chosen)).toEqual(config)
  expect(source.getSttProviderReadiness(chosen)).toBe(readiness)
})
