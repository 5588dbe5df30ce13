export function VoiceInputPopupPage() {
  return null
}
