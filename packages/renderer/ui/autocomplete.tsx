/*
 * Dresses Base UI's autocomplete parts in the application's look. Behaviour such as highlighting
 * and keyboard control stays with the library, whose parts find each other through the root, so
 * they must be rendered inside `Autocomplete`. The wrappers join the caller's classes after their
 * own and spread the remaining props last, so a caller can replace even `data-slot`.
 */
import { Autocomplete as BaseAutocomplete } from '@base-ui/react/autocomplete'
import type { ReactNode } from 'react'
import { FIELD_LOOK } from './field-look'
import { joinClassNames } from './join-class-names'
import { MENU_HEADING } from './popup-look'
import type { PrimitiveProps } from './primitive-props'
import { ScrollArea } from './scroll-area'

/** A text field with a list of what the text may mean. Choosing from it fills the field; nothing stays selected. */
export const Autocomplete = BaseAutocomplete.Root
export const AutocompleteGroup = BaseAutocomplete.Group
export const AutocompleteCollection = BaseAutocomplete.Collection

interface AutocompleteInputProps extends PrimitiveProps<typeof BaseAutocomplete.Input> {
  /** Overlays the start of the field, like a search icon. */
  startAddon?: ReactNode
}

/**
 * `className` and the other props go to the input, not to the group around it.
 */
export function AutocompleteInput({ startAddon, className, ...props }: AutocompleteInputProps) {
  // The addon's `w-8` and the input's `ps-8` are the same width, so the text starts where the
  // addon ends. Clicks pass through the addon to the field.
  return (
    <BaseAutocomplete.InputGroup data-slot="autocomplete-input-group" className="relative w-full">
      {startAddon !== undefined && (
        <span
          data-slot="autocomplete-start-addon"
          aria-hidden="true"
          className="pointer-events-none absolute inset-y-0 start-0 grid w-8 place-items-center text-muted-foreground [&_svg]:size-4"
        >
          {startAddon}
        </span>
      )}
      <BaseAutocomplete.Input
        data-slot="autocomplete-input"
        className={joinClassNames(
          FIELD_LOOK,
          'h-7 w-full min-w-0 px-2 text-sm md:text-xs',
          startAddon !== undefined && 'ps-8',
          className,
        )}
        {...props}
      />
    </BaseAutocomplete.InputGroup>
  )
}

/**
 * The scroll area around the list does the scrolling and can shrink inside a flex column. Padding
 * applies only when the list has content, so an empty one adds no height.
 */
export function AutocompleteList({ className, ...props }: PrimitiveProps<typeof BaseAutocomplete.List>) {
  return (
    <ScrollArea className="min-h-0 flex-1" viewportClassName="max-h-[inherit]">
      <BaseAutocomplete.List
        data-slot="autocomplete-list"
        className={joinClassNames('not-empty:p-1', className)}
        {...props}
      />
    </ScrollArea>
  )
}

/**
 * Styled by `data-highlighted`, not by focus, because focus stays in the field while the arrow
 * keys move through the list.
 */
export function AutocompleteItem({ className, ...props }: PrimitiveProps<typeof BaseAutocomplete.Item>) {
  return (
    <BaseAutocomplete.Item
      data-slot="autocomplete-item"
      className={joinClassNames(
        'flex min-h-8 cursor-default items-center gap-2 rounded-sm px-2 py-1 text-row outline-none select-none sm:min-h-7',
        'data-highlighted:bg-accent data-highlighted:text-accent-foreground',
        'data-disabled:pointer-events-none data-disabled:opacity-64',
        className,
      )}
      {...props}
    />
  )
}

/** For suggestions of more than one kind. */
export function AutocompleteSeparator({ className, ...props }: PrimitiveProps<typeof BaseAutocomplete.Separator>) {
  // Hidden as the last child, where it would separate nothing.
  return (
    <BaseAutocomplete.Separator
      data-slot="autocomplete-separator"
      className={joinClassNames('mx-2 my-1 h-px bg-border last:hidden', className)}
      {...props}
    />
  )
}

export function AutocompleteGroupLabel({ className, ...props }: PrimitiveProps<typeof BaseAutocomplete.GroupLabel>) {
  return (
    <BaseAutocomplete.GroupLabel
      data-slot="autocomplete-group-label"
      className={joinClassNames(MENU_HEADING, className)}
      {...props}
    />
  )
}

/**
 * The library keeps this element mounted and fills it only when nothing matches, so the padding
 * waits for content.
 */
export function AutocompleteEmpty({ className, ...props }: PrimitiveProps<typeof BaseAutocomplete.Empty>) {
  return (
    <BaseAutocomplete.Empty
      data-slot="autocomplete-empty"
      className={joinClassNames('text-center text-row text-muted-foreground not-empty:p-4', className)}
      {...props}
    />
  )
}
