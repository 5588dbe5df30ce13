/** What the edges of every text control have in common. */
export const FIELD_LOOK = [
  'rounded-md border border-input text-ellipsis bg-[color-mix(in_srgb,var(--input)_5%,var(--card))] text-foreground dark:bg-input/12',
  'transition-[border-color,box-shadow] duration-panel placeholder:text-subtle-foreground',
  'outline-ring focus-visible:border-ring focus-visible:outline-2 focus-visible:-outline-offset-1',
  'aria-invalid:border-destructive aria-invalid:ring-2 aria-invalid:ring-destructive/22 aria-invalid:outline-destructive',
  'disabled:pointer-events-none disabled:cursor-not-allowed disabled:opacity-50',
].join(' ')
