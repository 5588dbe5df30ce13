export const OLD_SYSTEM_MESSAGE = 'System audio capture requires macOS 14.2 or newer.'
export const PROCESS_EXIT_MESSAGE = 'audiotee process exited with code'

const REFUSAL =
  /permission|not ?authorized|unauthorized|denied|operation not permitted|screen & system audio recording|system audio recording only/

/** Words a capture failure for the user. Pages recognise a refusal by "permission is required". */
export function toSystemAudioCaptureErrorMessage(error: unknown): string {
  const message = (error instanceof Error ? error.message : String(error ?? '')).trim()
  const lower = message.toLowerCase()
  if (message === '')
    return 'System audio capture failed. Enable “System Audio Recording Only” permission and restart tessaLoom.'
  if (REFUSAL.test(lower))
    return 'System audio permission is required. Enable “System Audio Recording Only” for tessaLoom in macOS Settings > Privacy & Security > Screen & System Audio Recording, then restart tessaLoom.'
  if (lower.includes(PROCESS_EXIT_MESSAGE))
    return 'System audio capture initialization failed. Check System Audio Recording permission and restart tessaLoom.'
  if (lower.includes('macos') && lower.includes('14.2')) return OLD_SYSTEM_MESSAGE
  return `System audio capture failed: ${message}`
}
