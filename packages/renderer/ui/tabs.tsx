import { Tabs as BaseTabs } from '@base-ui/react/tabs'
import { joinClassNames } from './join-class-names'
import type { PrimitiveProps } from './primitive-props'

export function Tabs({ orientation = 'horizontal', className, ...props }: PrimitiveProps<typeof BaseTabs.Root>) {
  return (
    <BaseTabs.Root
      data-slot="tabs"
      data-orientation={orientation}
      orientation={orientation}
      className={joinClassNames('flex gap-3 data-[orientation=horizontal]:flex-col', className)}
      {...props}
    />
  )
}

const LIST_VARIANTS = {
  default: 'rounded-[9px] bg-foreground/6 p-0.5',
  line: 'gap-3',
} as const

interface TabsListProps extends PrimitiveProps<typeof BaseTabs.List> {
  variant?: keyof typeof LIST_VARIANTS
}

export function TabsList({ variant = 'default', className, ...props }: TabsListProps) {
  return (
    <BaseTabs.List
      data-slot="tabs-list"
      data-variant={variant}
      className={joinClassNames(
        'group/tabs-list flex w-fit data-[orientation=vertical]:flex-col',
        LIST_VARIANTS[variant],
        className,
      )}
      {...props}
    />
  )
}

const TRIGGER = [
  'relative inline-flex h-7 items-center justify-center gap-1.5 rounded-md px-2.5 text-row font-medium whitespace-nowrap select-none',
  'text-muted-foreground hover:text-foreground data-active:text-foreground',
  'transition-[color,background-color,box-shadow] duration-panel',
  'outline-ring focus-visible:outline-2 focus-visible:outline-offset-0',
  'data-disabled:pointer-events-none data-disabled:opacity-50',
  "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-4",
].join(' ')

const FILLED_TRIGGER =
  'group-data-[variant=default]/tabs-list:data-active:bg-surface-raised group-data-[variant=default]/tabs-list:data-active:shadow-card'

const LINE_TRIGGER = [
  'group-data-[variant=line]/tabs-list:px-0.5',
  'after:absolute after:rounded-full after:bg-foreground after:opacity-0',
  'group-data-[variant=line]/tabs-list:data-active:after:opacity-100',
  'data-[orientation=horizontal]:after:inset-x-0 data-[orientation=horizontal]:after:-bottom-px data-[orientation=horizontal]:after:h-0.5',
  'data-[orientation=vertical]:after:inset-y-1 data-[orientation=vertical]:after:-right-1 data-[orientation=vertical]:after:w-0.5',
].join(' ')

export function TabsTrigger({ className, ...props }: PrimitiveProps<typeof BaseTabs.Tab>) {
  return (
    <BaseTabs.Tab
      data-slot="tabs-trigger"
      className={joinClassNames(TRIGGER, FILLED_TRIGGER, LINE_TRIGGER, className)}
      {...props}
    />
  )
}

export function TabsPanel({ className, ...props }: PrimitiveProps<typeof BaseTabs.Panel>) {
  return (
    <BaseTabs.Panel
      data-slot="tabs-panel"
      className={joinClassNames(
        'rounded-md outline-ring focus-visible:outline-2 focus-visible:outline-offset-2',
        className,
      )}
      {...props}
    />
  )
}
