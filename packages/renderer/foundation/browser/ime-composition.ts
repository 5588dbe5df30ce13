import type { Off } from '#shared/state/disposables'

/** The core reads this key, too: it does not put dictated text into an unfinished composition. */
const COMPOSING_NODE = Symbol.for('tessaloom.voiceInput.imeComposing')

/** Keeps on the document the node in which an input method is composing text. */
export function installImeCompositionGuard(target: Document = document): Off {
  const listening = new AbortController()
  const options = { capture: true, passive: true, signal: listening.signal }
  const record = (node: Node | null) => Reflect.set(target, COMPOSING_NODE, node)

  function onStart(event: Event): void {
    record([event.composedPath()[0], event.target].find((candidate) => candidate instanceof Node) ?? null)
  }

  function onFocusOut(event: Event): void {
    if (!(event.target instanceof Node) || event.target.contains(readComposingNode(target))) record(null)
  }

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
