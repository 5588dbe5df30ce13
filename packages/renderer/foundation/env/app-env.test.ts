import { expect, test, vi } from 'vitest'
import { readAppEnv } from './app-env'
import { detectMobilePlatform } from './mobile-platform'

test('a build setting that is empty or invalid counts as absent, and an invalid one is named', () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  const env = readAppEnv({
    VITE_API_URL: 'https://api.example/tessaloom/api/',
    VITE_REGION_URL: 'www.example',
    VITE_WECHAT_STATE: '',
    VITE_AUTH_OPTION: '[microsoft, google, other]',
    PROD: true,
  })
  expect(env).toMatchObject({
    apiUrl: 'https://api.example/tessaloom/api',
    regionUrl: undefined,
    weChatState: undefined,
    identityProviders: ['google', 'microsoft'],
  })
  expect(report.mock.calls).toEqual([[expect.stringContaining('VITE_REGION_URL')]])
})

test.each([
  ['Mozilla/5.0 (iPad; CPU OS 18_0 like Mac OS X)', 'ios', true],
  ['Mozilla/5.0 (Linux; Android 16; Pixel 9) Chrome/150', 'android', true],
  ['Mozilla/5.0 (X11; Linux x86_64) Chrome/150', 'desktop', false],
  ['', 'desktop', false],
])('%j is %s', (userAgent, platform, isMobile) => {
  expect(detectMobilePlatform(userAgent)).toMatchObject({ platform, isMobile })
})
