/** How the entries of a list fade in. Give each a `transitionDelay` to let them follow each other. */
export const LIST_ENTRY =
  'transition-[opacity,translate] duration-enter ease-out starting:opacity-0 motion-safe:starting:translate-y-1'
