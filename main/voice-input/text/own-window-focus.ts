import type { BrowserWindow } from 'electron'
import { withinBudget } from '#shared/async/within-budget'
import type { OwnFocus } from '../ports/text-services'

const PROBE_BUDGET_MS = 150

export const OWN_WINDOW_FOCUS_STATES = ['editable', 'ime-composing', 'non-text'] as const

/** Runs in the focused window's page and returns what would happen to text pasted there. */
export const OWN_WINDOW_FOCUS_STATE_SCRIPT = `(() => {
  const TEXT_TYPES = ['text', 'search', 'url', 'email', 'tel', 'number']
  const isContentEditable = (element) => {
    if (element.isContentEditable === true) return true
    const value = element.getAttribute('contenteditable') ?? element.contentEditable ?? 'inherit'
    return ['', 'true', 'plaintext-only'].includes(String(value).trim().toLowerCase())
  }
  const isEditable = (element) => {
    if (element.readOnly || element.disabled) return false
    if (element.localName === 'textarea' || isContentEditable(element)) return true
    return element.localName === 'input' && TEXT_TYPES.includes((element.getAttribute('type') ?? 'text').toLowerCase())
  }
  const findFocused = () => {
    let element = document.activeElement
    for (;;) {
      const inner = element?.shadowRoot?.activeElement
      if (inner) element = inner
      else if (element?.localName !== 'iframe') return element
      else if (element.contentDocument) element = element.contentDocument.activeElement
      else return null
    }
  }
  const element = findFocused()
  if (!element || !isEditable(element)) return 'non-text'
  const composing = element.ownerDocument[Symbol.for('tessaloom.voiceInput.imeComposing')]
  if (composing?.isConnected && element.contains(composing)) return 'ime-composing'
  return 'editable'
})()`

/** Null when it is not known, or not known in time: a dictation waits no longer for it. */
export async function readOwnWindowFocus(window: BrowserWindow | null): Promise<OwnFocus> {
  if (window === null || window.isDestroyed()) return null
  const { webContents } = window
  const outcome = await withinBudget(
    webContents.executeJavaScript(OWN_WINDOW_FOCUS_STATE_SCRIPT, false),
    PROBE_BUDGET_MS,
  )
  const state = outcome.kind === 'completed' ? outcome.value : null
  return OWN_WINDOW_FOCUS_STATES.find((known) => known === state) ?? null
}
