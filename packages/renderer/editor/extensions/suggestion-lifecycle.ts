import type { SuggestionOptions, SuggestionProps } from '@tiptap/suggestion'
import { INACTIVE_SUGGESTION, type SuggestionController } from './suggestion-store'

/** Mirrors a trigger into its store. `isActive` decides whether the menu opens for what has been typed. */
export function createSuggestionLifecycle<Item>(
  controller: SuggestionController<Item>,
  isActive: (props: SuggestionProps<never, Item>) => boolean,
): SuggestionOptions<never, Item>['render'] {
  function update(props: SuggestionProps<never, Item>): void {
    const active = isActive(props)
    controller.bindCommit(props.command)
    controller.set({ active, query: props.query, anchorEl: active ? props.decorationNode : null })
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
