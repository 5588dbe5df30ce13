import type { SuggestionOptions, SuggestionProps } from '@tiptap/suggestion'
import { INACTIVE_SUGGESTION, type SuggestionController } from './suggestion-store'

/** The trigger text. After a composition it may not be drawn yet, and the line that it stands in serves. */
function findAnchor<Item>({ decorationNode, editor, range }: SuggestionProps<never, Item>): Element | null {
  if (decorationNode !== null) return decorationNode
  const { node } = editor.view.domAtPos(range.from)
  return node instanceof Element ? node : node.parentElement
}

interface SuggestionRules<Item> {
  /** Whether the menu opens for what has been typed. */
  isActive(props: SuggestionProps<never, Item>): boolean
  /** Whether it is meant for the menu, and no text. */
  isAsked(props: SuggestionProps<never, Item>): boolean
}

/** Mirrors a trigger into its store. */
export function createSuggestionLifecycle<Item>(
  controller: SuggestionController<Item>,
  { isActive, isAsked }: SuggestionRules<Item>,
): SuggestionOptions<never, Item>['render'] {
  function update(props: SuggestionProps<never, Item>): void {
    const active = isActive(props)
    controller.bindCommit(props.command)
    controller.set({ active, isAsked: isAsked(props), query: props.query, anchorEl: active ? findAnchor(props) : null })
  }

  return () => ({
    onStart: update,
    onUpdate: update,
    onKeyDown: ({ view, event }) => !view.composing && (controller.keyHandler()?.(event) ?? false),
    onExit() {
      controller.clearCommit()
      controller.set(INACTIVE_SUGGESTION)
    },
  })
}
