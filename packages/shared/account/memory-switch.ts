/** The user setting that tells whether the AI reads and adds memories. */
export const MEMORY_SWITCH_KEY = 'memory_switch'

/** It is on unless the account has turned it off. */
export function parseMemorySwitch(stored: string | null | undefined): boolean {
  return stored !== '0'
}
