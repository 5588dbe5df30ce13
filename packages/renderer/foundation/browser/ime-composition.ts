import type { Off } from '#shared/state/disposables'

/** The core reads this key, too: it does not put dictated text into an unfinished composition. */
const COMPOSING_NODE = Symbol.for('tessaloom.voiceInput.imeComposing')

/** Safari ends a composition before the key press that confirms it, and marks that press with this code. */
const COMPOSITION_KEY_CODE = 229

/**
 * Keeps on the document the node in which an input method is composing text. Until the composition ends, its keys are
 * the input method's: Enter takes a word and Escape gives it up, and nothing on the page hears of them.
 */
export function installImeCompositionGuard(target: Document = document): Off {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  const record = (node: Node | null) => Reflect.set(target, COMPOSING_NODE, node)

  function onStart(event: Event): void {
    record([event.composedPath()[0], event.target].find((candidate) => candidate instanceof Node) ?? null)
  }

  function onFocusOut(event: Event): void {
    if (!(event.target instanceof Node) || event.target.contains(readComposingNode(target))) record(null)
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (!event.isComposing && event.keyCode !== COMPOSITION_KEY_CODE) return
    event.stopImmediatePropagation()
    // A search field would empty itself.
    if (event.key === 'Escape') event.preventDefault()
  }

  // Before every other listener.
  target.defaultView?.addEventListener('keydown', onKeyDown, options)
  target.addEventListener('compositionstart', onStart, options)
  target.addEventListener('compositionend', () => record(null), options)
  target.addEventListener('focusout', onFocusOut, options)
  return () => {
    listening.abort()
    record(null)
  }
}

export function readComposingNode(target: Document = document): Node | null {
  const node: unknown = Reflect.get(target, COMPOSING_NODE)
  return node instanceof Node ? node : null
}

/** Resolves when nothing is being composed. A field whose text changes would cut the composition off. */
export async function compositionEnd(): Promise<void> {
  const node = readComposingNode()
  if (node !== null) await new Promise((resolve) => node.addEventListener('compositionend', resolve, { once: true }))
}
