import { type ClassNameValue, extendTailwindMerge } from 'tailwind-merge'

// The names that our tokens add to Tailwind's own. Without them "text-row" would pass for a colour.
const mergeClassNames = extendTailwindMerge({
  extend: {
    theme: {
      text: ['2xs', 'row', 'read'],
      radius: ['sheet'],
      shadow: ['card', 'card-hover', 'raised', 'popover', 'dialog', 'hud'],
      ease: ['panel', 'settle'],
    },
    classGroups: {
      z: [{ z: ['navigation', 'header-controls', 'overlay', 'drawer-confirm', 'toast'] }],
      duration: [{ duration: ['press', 'popup', 'exit', 'reduced', 'panel', 'enter', 'control', 'column', 'toast'] }],
    },
  },
})

/** Joins class names. Of two that set the same property the later one stays, so a caller's class wins. */
export function joinClassNames(...values: ClassNameValue[]): string {
  return mergeClassNames(values)
}
