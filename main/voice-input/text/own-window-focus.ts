import type { BrowserWindow } from 'electron'
import { z } from 'zod'
import type { OwnFocus } from '../ports/text-services'

const PROBE_TIMEOUT_MS = 150

const TEXT_BEFORE_LENGTH = 20

const FIND_FOCUSED = `(() => {
  let element = document.activeElement
  for (;;) {
    const inner = element?.shadowRoot?.activeElement
    if (inner) element = inner
    else if (element?.localName !== 'iframe') return element
    else if (element.contentDocument) element = element.contentDocument.activeElement
    else return null
  }
})()`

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
  const element = ${FIND_FOCUSED}
  if (!element || !isEditable(element)) return 'non-text'
  const composing = element.ownerDocument[Symbol.for('tessaloom.voiceInput.imeComposing')]
  if (composing?.isConnected && element.contains(composing)) return 'ime-composing'
  return 'editable'
})()`

const TEXT_BEFORE_SCRIPT = `(() => {
  const { value, selectionStart, ownerDocument } = ${FIND_FOCUSED}
  if (value !== undefined) return value.slice(0, selectionStart ?? 0)
  const { anchorNode, anchorOffset, isCollapsed } = ownerDocument.getSelection()
  return isCollapsed && anchorNode?.nodeType === 3 ? anchorNode.data.slice(0, anchorOffset) : ''
})()`

/** Only a field that can take text is read. */
const PROBE_SCRIPT = `(() => {
  const state = ${OWN_WINDOW_FOCUS_STATE_SCRIPT}
  return { state, textBefore: state === 'editable' ? ${TEXT_BEFORE_SCRIPT}.slice(-${TEXT_BEFORE_LENGTH}) : '' }
})()`

const probeSchema = z.object({ state: z.enum(OWN_WINDOW_FOCUS_STATES), textBefore: z.string() })

/** Null when it is not known, or not known in time: a dictation waits no longer for it. */
export async function readOwnWindowFocus(window: BrowserWindow | null): Promise<OwnFocus> {
  if (window === null || window.isDestroyed()) return null
  let timer: NodeJS.Timeout | undefined
  const timeout = new Promise<null>((resolve) => {
    timer = setTimeout(resolve, PROBE_TIMEOUT_MS, null)
  })
  const answer = window.webContents.executeJavaScript(PROBE_SCRIPT, false).catch(() => null)
  const { data: focus } = probeSchema.safeParse(await Promise.race([answer, timeout]))
  clearTimeout(timer)
  if (focus === undefined) return null
  return focus.state === 'editable' ? { textBefore: focus.textBefore } : focus.state
}
