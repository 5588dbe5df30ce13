/** Elements that handle the pointer themselves. */
export const INTERACTIVE_TARGET_SELECTOR =
  'a[href], button, input, textarea, select, [role="button"], [contenteditable="true"]'

/** Whether the target is in one of the editor's menus, toolbars or popovers. Focus that moves there has not left it. */
export function isInsideEditorOverlay(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('[data-editor-overlay]') !== null
}
