import type { Os } from '#main/lib/host-platform'

type ExternalUrlRefusal = 'EMPTY_URL' | 'INVALID_URL' | 'BLOCKED_PROTOCOL'

export type ExternalUrlResult =
  { readonly valid: true; readonly url: URL } | { readonly valid: false; readonly reason: ExternalUrlRefusal }

const ALLOWED_PROTOCOLS = new Set(['http:', 'https:', 'mailto:'])

const APPLE_MAPS_ALLOWED_QUERY_KEYS = new Set(['q', 'll', 'address', 'sll', 'daddr', 'saddr', 't', 'z'])
const APPLE_MAPS_PLACE_KEYS = ['q', 'll', 'address', 'daddr']

const PLAIN_SETTINGS_PANES = new Set([
  'com.apple.preference.notifications',
  'com.apple.preferences.Bluetooth',
  'com.apple.preference.keyboard',
])
const SECURITY_PANE = 'com.apple.preference.security'
const SECURITY_PANE_ANCHORS = [
  'Privacy_ScreenCapture',
  'Privacy_Microphone',
  'Privacy_AudioCapture',
  'Privacy_Accessibility',
  'Privacy_ListenEvent',
  'Privacy_Automation',
  'Privacy_Bluetooth',
  'Privacy_Camera',
]

function isAppleMapsAllowed(url: URL): boolean {
  if (url.protocol !== 'maps:') return false
  if (url.username || url.password || url.host || url.hash || !['', '/'].includes(url.pathname)) return false
  const keys = [...url.searchParams.keys()]
  if (keys.length === 0 || !keys.every((key) => APPLE_MAPS_ALLOWED_QUERY_KEYS.has(key))) return false
  return APPLE_MAPS_PLACE_KEYS.some((key) => Boolean(url.searchParams.get(key)?.trim()))
}

function isAppleSystemPreferencesAllowed(url: URL): boolean {
  if (url.protocol !== 'x-apple.systempreferences:') return false
  if (PLAIN_SETTINGS_PANES.has(url.pathname)) return url.search === '' && url.hash === ''
  return url.pathname === SECURITY_PANE && SECURITY_PANE_ANCHORS.some((anchor) => url.searchParams.has(anchor))
}

/** Decides whether the system may open an external URL, and returns it normalised. */
export function validateExternalUrl(value: unknown, os: Os): ExternalUrlResult {
  const text = typeof value === 'string' ? value.trim() : ''
  if (text === '') return { valid: false, reason: 'EMPTY_URL' }
  if (!URL.canParse(text)) return { valid: false, reason: 'INVALID_URL' }
  const url = new URL(text)
  const isAllowed =
    ALLOWED_PROTOCOLS.has(url.protocol) ||
    (os === 'mac' && (isAppleSystemPreferencesAllowed(url) || isAppleMapsAllowed(url)))
  return isAllowed ? { valid: true, url } : { valid: false, reason: 'BLOCKED_PROTOCOL' }
}
