import type { ShortcutPress } from '../preload/browser-keys'

/** The application may run as on a Mac while the keyboard is a PC's, so Command and Ctrl are the same key here. */
const PRIMARY = /^(command|cmd|control|ctrl|commandorcontrol|cmdorctrl|super|meta)$/i
const ALT = /^(alt|option)$/i
const SHIFT = /^shift$/i

function parse(accelerator: string): ShortcutPress {
  const parts = accelerator.split('+')
  const key = String(parts.pop()).replace(/^plus$/i, '+')
  const has = (modifier: RegExp) => parts.some((part) => modifier.test(part))
  return { key, primary: has(PRIMARY), alt: has(ALT), shift: has(SHIFT) }
}

export function matchesAccelerator(accelerator: string, press: ShortcutPress): boolean {
  const { key, primary, alt, shift } = parse(accelerator)
  if (primary !== press.primary || alt !== press.alt) return false
  // On many layouts "+" is the shifted "=".
  if (key === '+') return press.key === '+' || press.key === '='
  return shift === press.shift && key.toLowerCase() === press.key.toLowerCase()
}

export function formatAccelerator(accelerator: string): string {
  const { key, primary, alt, shift } = parse(accelerator)
  return [primary && 'Ctrl', alt && 'Alt', shift && 'Shift', key].filter(Boolean).join('+')
}
