// The classes that the sidebar's rows share, so that they look the same wherever they are assembled.

/** Inset, because the sidebar clips what reaches beyond a row. */
export const FOCUS_RING = 'outline-ring -outline-offset-2 focus-visible:outline-2'

export const SIDEBAR_ROW = [
  'flex h-8 w-full min-w-0 shrink-0 cursor-default items-center gap-2 rounded-md pr-2 pl-[7px] text-start',
  'font-display text-row font-medium text-muted-foreground hover:bg-foreground/4',
  FOCUS_RING,
].join(' ')

export const ACTIVE_ROW = 'bg-accent font-semibold text-foreground hover:bg-accent'

export const HIGHLIGHTED_FOLDER_ROW = 'bg-foreground/6 text-foreground hover:bg-foreground/6'

export const SECTION_TITLE = 'truncate text-xs font-medium text-muted-foreground'

/** The button at the end of a row inside `group/row`: shown on hover, on focus and while its menu is open. */
export const ROW_MENU_BUTTON = [
  'absolute top-1 right-1 grid size-6 place-items-center rounded-sm text-muted-foreground opacity-0 [&_svg]:size-4.5',
  'group-hover/row:opacity-100 hover:text-foreground focus-visible:opacity-100 aria-expanded:opacity-100',
  'pointer-coarse:opacity-100',
  FOCUS_RING,
].join(' ')
