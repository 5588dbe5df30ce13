import type { Glyph } from '#renderer/icons/glyph'
import { InterfaceIconClock, InterfaceIconOffline, InterfaceIconShield } from '#renderer/icons/interface-icons'
import { StatusIconSuccess, StatusIconWarning } from '#renderer/icons/status-icons'
import type { VoiceInputToast } from '#shared/voice-input-domain/session-toast'
import { ComposeEarGlyph, ComposeNotFoundGlyph, ComposeSparkleGlyph } from './overlay-glyphs'

type ToastKind = VoiceInputToast['kind']

/** The icon of a notice inside the capsule. */
export function VoiceInputComposeGlyph({ kind }: { kind: ToastKind }) {
  if (kind === 'compose_unsupported') return <ComposeSparkleGlyph className="shrink-0 text-hud-notice" />
  if (kind === 'compose_not_found') return <ComposeNotFoundGlyph className="shrink-0 text-hud-notice" />
  return <ComposeEarGlyph className="shrink-0 text-hud-notice" />
}

type ToastLook = readonly [icon: Glyph, className: string]

const DONE: ToastLook = [StatusIconSuccess, 'size-3.75 text-hud-green']
const NOT_ALLOWED: ToastLook = [InterfaceIconShield, 'size-3.75 text-hud-amber']
const AT_RISK: ToastLook = [StatusIconWarning, 'size-3.75 text-hud-red']
const ATTENTION: ToastLook = [StatusIconWarning, 'size-3.75 text-hud-amber']

const LOOKS: Partial<Record<ToastKind, ToastLook>> = {
  duration_limit_approaching: [InterfaceIconClock, 'size-3.5 text-hud-amber'],
  rewrite_applied: DONE,
  duration_limit_delivered: DONE,
  duration_limit_rewrite_applied: DONE,
  server_askai_submitted: DONE,
  assistant_mode_on: DONE,
  server_askai_unconfirmed: [InterfaceIconClock, 'size-3.75 text-hud-amber'],
  network_unavailable: [InterfaceIconOffline, 'size-3.75 text-hud-amber'],
  paste_permission_denied: NOT_ALLOWED,
  compose_auth_expired: NOT_ALLOWED,
  clipboard_cleanup_failed: AT_RISK,
  history_save_failed: AT_RISK,
  history_read_failed: AT_RISK,
  surface_interrupted: AT_RISK,
}

/** The icon of a notice in its own bubble. */
export function VoiceInputToastGlyph({ kind }: { kind: ToastKind }) {
  const [Icon, className] = LOOKS[kind] ?? ATTENTION
  return <Icon className={`shrink-0 ${className}`} />
}
