export const FIELD_LABEL = 'text-xs font-semibold text-muted-foreground'
export const FIELD_ERROR = 'text-xs font-medium text-destructive'
export const FOCUS_OUTLINE = 'outline-ring focus-visible:outline-2'
