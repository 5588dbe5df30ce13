export type AudioDeviceCategory = 'bluetooth' | 'usb' | 'built-in' | 'virtual' | 'phone' | 'unknown'

// The first match wins.
const CATEGORY_PATTERNS: readonly (readonly [AudioDeviceCategory, RegExp])[] = [
  ['bluetooth', /bluetooth|airpods|beats|buds/i],
  ['usb', /\busb\b/i],
  ['built-in', /built-in|built in|builtin|internal|macbook/i],
  [
    'virtual',
    /blackhole|loopback|soundflower|vb-audio|vbaudio|vb-cable|vbcable|voicemeeter|virtual|aggregate|multi-output|krisp|obs\b/i,
  ],
  ['phone', /iphone|ipad|ipod|android|continuity|hotspot|连续互通|接续互通|个人热点|手机|智能手机/i],
]

/** The kind of device that a label names, which may be reported where the label itself may not. */
export function categorizeAudioDeviceLabel(label: string): AudioDeviceCategory {
  return CATEGORY_PATTERNS.find(([, pattern]) => pattern.test(label))?.[0] ?? 'unknown'
}
