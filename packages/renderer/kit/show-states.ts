const SHOWN_AS = [
  [/(?<!\\):hover/g, '[data-show~="hover"]'],
  [/(?<!\\):focus-visible/g, '[data-show~="focus"]'],
] as const

/**
 * Lets an element with `data-show="hover"` or `data-show="focus"` look as if it were in that state, so that the kit can
 * show all states side by side. Returns the removal.
 */
export function showStates(): () => void {
  const rules = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules].map((rule) => rule.cssText))
  const style = document.createElement('style')
  style.textContent = rules
    .filter((text) => SHOWN_AS.some(([state]) => text.search(state) >= 0))
    .map((text) => SHOWN_AS.reduce((shown, [state, attribute]) => shown.replace(state, attribute), text))
    .join('\n')
  document.head.append(style)
  return () => style.remove()
}
