/** How menus, popovers and lists open and close: a short fade and a small move from their anchor. */
export const POPUP_MOTION = [
  'origin-(--transform-origin) transition-[opacity,scale,translate] duration-popup ease-out',
  'data-starting-style:opacity-0 data-ending-style:opacity-0',
  'motion-safe:data-starting-style:scale-95 motion-safe:data-ending-style:scale-95',
  'motion-safe:data-[side=bottom]:data-starting-style:-translate-y-2',
  'motion-safe:data-[side=top]:data-starting-style:translate-y-2',
  'motion-safe:data-[side=right]:data-starting-style:-translate-x-2',
  'motion-safe:data-[side=inline-end]:data-starting-style:-translate-x-2',
  'motion-safe:data-[side=left]:data-starting-style:translate-x-2',
  'motion-safe:data-[side=inline-start]:data-starting-style:translate-x-2',
].join(' ')

export const POPUP_SURFACE = 'app-no-drag rounded-lg bg-popover text-popover-foreground shadow-popover outline-none'

/** A popup that holds a list: as much of it as there is room for, the rest scrolls. */
export const MENU_SURFACE = `${POPUP_SURFACE} max-h-(--available-height) overflow-x-hidden overflow-y-auto p-1 text-row`

export const MENU_ROW = [
  'relative flex min-h-7 cursor-default items-center gap-2 rounded-sm px-2 py-1 outline-none select-none',
  'data-highlighted:bg-accent data-highlighted:text-accent-foreground',
  'data-disabled:pointer-events-none data-disabled:opacity-50',
  "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-3.5",
  // An icon may have a colour of its own, such as a folder's.
  "[&_svg:where(:not([class*='text-']))]:text-muted-foreground",
].join(' ')

export const MENU_HEADING = 'px-2 py-1 text-xs/5 text-muted-foreground'

/** Reaches past the padding of the popup that it is in. */
export const MENU_RULE = '-mx-1 my-1 h-px bg-border'
