/*
 * Draws the bar above the contact list with the search field, the sort menu and the add button. It
 * is fully controlled: keyword and sort order come in as props, and changes go out through
 * callbacks without being stored here.
 */
import { ControlIconPlus } from '#renderer/icons/control-icons'
import { InterfaceIconUpDown } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/contacts'
import { Button, buttonClassNames } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { SettingsSearchField } from '../search-field'

export type ContactSort = 'alpha' | 'freq'

/**
 * The record type makes the compiler ask for a label when `ContactSort` gains a value. The menu
 * items and the check in `onValueChange` are written by hand and need the new value too, or
 * choosing it has no effect.
 */
const SORT_LABELS: Readonly<Record<ContactSort, () => string>> = { alpha: m.contactsByName, freq: m.contactsByUse }

interface ContactsToolbarProps {
  readonly keyword: string
  readonly sort: ContactSort
  /**
   * The section passes false until the contacts have loaded, which disables the add button.
   */
  readonly canAdd: boolean
  readonly onKeywordChange: (keyword: string) => void
  readonly onSortChange: (sort: ContactSort) => void
  readonly onAdd: () => void
}

export function ContactsToolbar(props: ContactsToolbarProps) {
  // The menu reports its value as unknown, so the handler below compares it with both sort orders.
  // That narrows the type without a cast and drops anything else.
  const { keyword, sort, canAdd, onKeywordChange, onSortChange, onAdd } = props
  return (
    <div className="flex flex-wrap items-center gap-2 py-3">
      <SettingsSearchField
        value={keyword}
        placeholder={m.contactsSearch()}
        className="min-w-40"
        onChange={onKeywordChange}
      />
      <DropdownMenu>
        <DropdownMenuTrigger className={buttonClassNames({ variant: 'ghost', size: 'lg' })}>
          {SORT_LABELS[sort]()}
          <InterfaceIconUpDown />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuRadioGroup
            value={sort}
            onValueChange={(value: unknown) => (value === 'alpha' || value === 'freq') && onSortChange(value)}
          >
            <DropdownMenuRadioItem value="alpha" closeOnClick>
              {m.contactsByName()}
            </DropdownMenuRadioItem>
            <DropdownMenuRadioItem value="freq" closeOnClick>
              {m.contactsByUse()}
            </DropdownMenuRadioItem>
          </DropdownMenuRadioGroup>
        </DropdownMenuContent>
      </DropdownMenu>
      <Button size="lg" disabled={!canAdd} onClick={onAdd}>
        <ControlIconPlus data-icon="inline-start" />
        {m.contactAdd()}
      </Button>
    </div>
  )
}
