import type { BrowserWindow } from 'electron'
import { z } from 'zod'
import type { OwnFocus, OwnText } from '../ports/text-services'

const PROBE_TIMEOUT_MS = 150
/** Somebody who has gone on to another window does not see the words come. */
const LEFT_TIMEOUT_MS = 1000

const CONTEXT_LENGTH = 20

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

const CONTEXT_SCRIPT = `(() => {
  const { value, selectionStart, selectionEnd, ownerDocument } = ${FIND_FOCUSED}
  if (value !== undefined) return [value.slice(0, selectionStart ?? 0), value.slice(selectionEnd ?? value.length)]
  const { anchorNode, anchorOffset, isCollapsed } = ownerDocument.getSelection()
  if (!isCollapsed || anchorNode?.nodeType !== 3) return ['', '']
  // The sentence goes on in the bold words and links beside the caret.
  let block = anchorNode.parentElement
  while (getComputedStyle(block).display === 'inline') block = block.parentElement
  const elementsAndTexts = ownerDocument.createTreeWalker(block, 5)
  const texts = ['', '']
  let side = 0
  for (let node; (node = elementsAndTexts.nextNode()); ) {
    if (node === anchorNode) {
      texts[0] += node.data.slice(0, anchorOffset)
      texts[1] = node.data.slice(anchorOffset)
      side = 1
    } else texts[side] += node.data ?? (node.localName === 'br' ? '\\n' : '')
  }
  return texts
})()`

/** Kept by the page: where the user stopped speaking. */
const SPOKEN_PLACE = `document[Symbol.for('tessaloom.voiceInput.spokenPlace')]`

const LEAVE_SELECTION_SCRIPT = `(() => {
  const element = ${FIND_FOCUSED}
  const selection = element.ownerDocument.getSelection()
  // As the arrow key does: into the text, also where everything is selected.
  if (element.value === undefined) selection.isCollapsed || selection.modify('move', 'forward', 'character')
  else if (element.selectionEnd !== null) element.selectionStart = element.selectionEnd
})()`

/** Only a field that can take text is read. */
const createProbe = (keepsSelection: boolean, isAway: boolean) => `(() => {
  const left = ${SPOKEN_PLACE}?.findLeft(${isAway})
  const state = ${OWN_WINDOW_FOCUS_STATE_SCRIPT}
  const isEditable = !left && !${isAway} && state === 'editable'
  if (${keepsSelection} && isEditable) ${LEAVE_SELECTION_SCRIPT}
  const [before, after] = left?.context ?? (isEditable ? ${SPOKEN_PLACE}?.expectWords() ?? ${CONTEXT_SCRIPT} : ['', ''])
  return { state, hasLeft: Boolean(left), textBefore: before.slice(-${CONTEXT_LENGTH}), textAfter: after.slice(0, ${CONTEXT_LENGTH}) }
})()`

const probeSchema = z.object({
  state: z.enum(OWN_WINDOW_FOCUS_STATES),
  hasLeft: z.boolean(),
  textBefore: z.string(),
  textAfter: z.string(),
})

interface Spoken {
  /** The window in whose text it was. */
  window: BrowserWindow | null
  readonly focused: BrowserWindow | null
  /** What the focused window showed. */
  readonly page: string | null
}

/** A new note stays the same page when its address changes because it has been saved. */
function readPage(window: BrowserWindow | null): string | null {
  const address = window?.webContents.getURL() ?? ''
  if (!URL.canParse(address)) return null
  const { pathname, searchParams } = new URL(address)
  return `${pathname} ${searchParams.get('selected')}`
}

export interface SpokenPlace {
  /** Call it when the user stops speaking: the words go to where the caret is now, also when the user goes on meanwhile. */
  remember(): void
  /** The words that are waited for from now on are those that were spoken last. */
  goOn(): void
  /** The window in whose text they were spoken; null when they were spoken elsewhere. */
  getWindow(): BrowserWindow | null
  /** Whether this window showed another page when they were spoken, and no caret on it. */
  hasTurnedPage(window: BrowserWindow): boolean
}

export function createSpokenPlace(
  getWindows: () => readonly BrowserWindow[],
  getFocusedWindow: () => BrowserWindow | null,
): SpokenPlace {
  let last: Spoken = { window: null, focused: null, page: null }
  let current = last
  const call = async ({ webContents }: BrowserWindow, script: string): Promise<unknown> =>
    webContents.executeJavaScript(`${SPOKEN_PLACE}?.${script}`, false)
  return {
    remember() {
      const focused = getFocusedWindow()
      const spoken: Spoken = { window: null, focused, page: readPage(focused) }
      last = spoken
      async function tell(window: BrowserWindow): Promise<void> {
        const isInText = await call(window, `remember(${window === focused})`)
        if (isInText === true) spoken.window = window
      }
      void Promise.allSettled(getWindows().map(tell))
    },
    goOn() {
      current = last
      void Promise.allSettled(getWindows().map((window) => call(window, 'goOn()')))
    },
    getWindow: () => current.window,
    hasTurnedPage: (window) =>
      current.window === null && current.focused === window && current.page !== readPage(window),
  }
}

/**
 * The text in which somebody spoke before they went on to another window. When it has gone, a card shows the words: what
 * was said to the chat is not meant for the program that is in front now.
 */
export async function readLeftText(window: BrowserWindow): Promise<OwnText | 'non-text'> {
  const focus = await readOwnWindowFocus(window, { isAway: true })
  return typeof focus === 'object' && focus?.write ? focus : 'non-text'
}

/** Null when it is not known, or not known in time: a dictation waits no longer for it. */
export async function readOwnWindowFocus(
  window: BrowserWindow | null,
  { keepsSelection = false, isAway = false } = {},
): Promise<OwnFocus> {
  if (window === null || window.isDestroyed()) return null
  let timer: NodeJS.Timeout | undefined
  const timeout = new Promise<null>((resolve) => {
    timer = setTimeout(resolve, isAway ? LEFT_TIMEOUT_MS : PROBE_TIMEOUT_MS, null)
  })
  const answer = window.webContents.executeJavaScript(createProbe(keepsSelection, isAway), false).catch(() => null)
  const { data } = probeSchema.safeParse(await Promise.race([answer, timeout]))
  clearTimeout(timer)
  if (data === undefined) return null
  const { state, hasLeft, ...context } = data
  if (!hasLeft) return state === 'editable' ? context : state
  async function write(text: string): Promise<void> {
    await window?.webContents.executeJavaScript(
      `${SPOKEN_PLACE}.findLeft(${isAway}).write(${JSON.stringify(text)})`,
      false,
    )
  }
  return { ...context, write }
}
