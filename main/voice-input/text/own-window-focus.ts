import type { BrowserWindow } from 'electron'
import type { OwnFocus } from '../ports/text-services'

const PROBE_TIMEOUT_MS = 150

/** A letter or digit, except in scripts that put no spaces between words. */
const SPACED_LETTER = '(?![\\p{sc=Han}\\p{sc=Hira}\\p{sc=Kana}\\p{sc=Thai}])[\\p{L}\\p{N}]'
const STARTS_WITH_WORD = new RegExp(`^${SPACED_LETTER}`, 'u')

/** Runs in the focused window's page and returns what would happen to text pasted there. */
export const OWN_WINDOW_FOCUS_STATE_SCRIPT = `(() => {
  const TEXT_TYPES = ['text', 'search', 'url', 'email', 'tel', 'number']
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
  const readTextBefore = ({ value, selectionStart, ownerDocument }) => {
    if (value !== undefined) return value.slice(0, selectionStart ?? 0)
    const { anchorNode, anchorOffset, isCollapsed } = ownerDocument.getSelection()
    return isCollapsed && anchorNode?.nodeType === 3 ? anchorNode.data.slice(0, anchorOffset) : ''
  }
  const element = findFocused()
  if (!element || !isEditable(element)) return 'non-text'
  const composing = element.ownerDocument[Symbol.for('tessaloom.voiceInput.imeComposing')]
  if (composing?.isConnected && element.contains(composing)) return 'ime-composing'
  return /(?:${SPACED_LETTER}|[.,;:!?…)”»])$/u.test(readTextBefore(element)) ? 'after-word' : 'editable'
})()`

const OWN_WINDOW_FOCUS_STATES: readonly unknown[] = [
  'editable',
  'after-word',
  'ime-composing',
  'non-text',
] satisfies OwnFocus[]

/** Texts that are dictated one after the other have a space between them. */
export function spaceDictation(text: string, focus: OwnFocus): string {
  return focus === 'after-word' && STARTS_WITH_WORD.test(text) ? ` ${text}` : text
}

/** Null when it is not known, or not known in time: a dictation waits no longer for it. */
export async function readOwnWindowFocus(window: BrowserWindow | null): Promise<OwnFocus> {
  if (window === null || window.isDestroyed()) return null
  let timer: NodeJS.Timeout | undefined
  const timeout = new Promise<null>((resolve) => {
    timer = setTimeout(resolve, PROBE_TIMEOUT_MS, null)
  })
  const answer = window.webContents.executeJavaScript(OWN_WINDOW_FOCUS_STATE_SCRIPT, false).catch(() => null)
  const state: unknown = await Promise.race([answer, timeout])
  clearTimeout(timer)
  return OWN_WINDOW_FOCUS_STATES.includes(state) ? (state as OwnFocus) : null
}
