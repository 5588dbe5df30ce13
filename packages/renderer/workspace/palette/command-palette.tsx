import { Activity, type RefObject, useEffect, useLayoutEffect, useState } from 'react'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { keyCap } from '#renderer/foundation/browser/keyboard-chords'
import { runWhenIdle } from '#renderer/foundation/browser/run-when-idle'
import * as m from '#renderer/messages/palette'
import { uiClose, uiLoading, uiRetry } from '#renderer/messages/ui'
import { paletteTitle } from '#renderer/messages/workspace'
import type { PaletteGroup, PaletteItem } from '#renderer/shell/palette-source'
import {
  Autocomplete,
  AutocompleteCollection,
  AutocompleteEmpty,
  AutocompleteGroup,
  AutocompleteGroupLabel,
  AutocompleteItem,
  AutocompleteList,
} from '#renderer/ui/autocomplete'
import { Button } from '#renderer/ui/button'
import { Dialog } from '#renderer/ui/dialog'
import { Kbd } from '#renderer/ui/kbd'
import { LoadMoreSentinel } from '#renderer/ui/load-more-sentinel'
import { CommandDialogPopup, CommandFooter, CommandInput, CommandPanel, CommandSkeletonRow } from './command'
import { usePaletteGroups } from './palette-sources'

interface CommandPaletteProps {
  open: boolean
  onOpenChange(open: boolean): void
  /** Has what was typed before the palette's own field was there. */
  earlyField: RefObject<HTMLInputElement | null>
}

export function CommandPalette({ open, onOpenChange, earlyField }: CommandPaletteProps) {
  // A new search each time, also while the last one still fades out.
  const [search, setSearch] = useState({ open, key: 0 })
  if (search.open !== open) setSearch({ open, key: search.key + Number(open) })
  return (
    <Dialog open={open} onOpenChange={(isOpen) => onOpenChange(isOpen)}>
      <CommandDialogPopup aria-label={paletteTitle()} finalFocus={false}>
        <PaletteSearch key={search.key} onClose={() => onOpenChange(false)} earlyField={earlyField} />
      </CommandDialogPopup>
      <WarmUp isNeeded={!open} />
    </Dialog>
  )
}

/** Renders the search once, hidden and without its effects, so that its code is compiled before it is first opened. */
function WarmUp({ isNeeded }: { isNeeded: boolean }) {
  const [isWarm, setWarm] = useState(!isNeeded)
  useEffect(() => runWhenIdle(() => setWarm(true)), [])
  if (isWarm) return null
  return (
    <Activity mode="hidden">
      <PaletteSearch onClose={() => {}} />
    </Activity>
  )
}

interface PaletteSearchProps extends Partial<Pick<CommandPaletteProps, 'earlyField'>> {
  onClose(): void
}

function PaletteSearch({ onClose, earlyField }: PaletteSearchProps) {
  const [text, setText] = useState('')
  useLayoutEffect(() => setText((typed) => typed || (earlyField?.current?.value ?? '')), [earlyField])
  const sources = usePaletteGroups(text.trim())
  const groups = sources.filter(({ items }) => items.length > 0)
  const isLoading = sources.some((source) => source.isLoading)
  const more = sources.find(({ loadMore }) => loadMore)
  const retries = sources.flatMap(({ retry }) => retry ?? [])

  function choose(item: PaletteItem): void {
    onClose()
    item.choose()
  }

  return (
    <Autocomplete
      inline
      open
      autoHighlight="always"
      keepHighlight
      // At the end, the arrow key waits for the next page.
      loopFocus={more === undefined}
      // The sources have already filtered their items.
      filter={null}
      items={groups}
      itemToStringValue={(item: PaletteItem) => item.title}
      value={text}
      onValueChange={(value, { reason }) => reason === 'input-change' && setText(value)}
    >
      <CommandInput aria-label={paletteTitle()} placeholder={m.palettePlaceholder()} loading={isLoading} />
      <CommandPanel>
        <AutocompleteEmpty>{!isLoading && retries.length === 0 && m.paletteNoResults()}</AutocompleteEmpty>
        {isLoading && groups.length === 0 && <SearchSkeleton />}
        <AutocompleteList aria-label={paletteTitle()} className="not-empty:p-2">
          {(group: PaletteGroup) => (
            <AutocompleteGroup key={group.label} items={group.items} className="not-first:mt-1.5">
              <AutocompleteGroupLabel>{group.label}</AutocompleteGroupLabel>
              <AutocompleteCollection>
                {(item: PaletteItem) => <ResultRow key={item.id} item={item} onChoose={() => choose(item)} />}
              </AutocompleteCollection>
              {more?.loadMore && group.label === groups.at(-1)?.label && (
                <LoadMoreSentinel
                  hasNextPage
                  isFetchingNextPage={more.isLoadingMore === true}
                  onLoadMore={more.loadMore}
                  loadingLabel={uiLoading()}
                />
              )}
            </AutocompleteGroup>
          )}
        </AutocompleteList>
      </CommandPanel>
      {retries.length > 0 && (
        <div
          role="status"
          className="flex shrink-0 items-center justify-between gap-3 px-4 py-2.5 text-row text-warning"
        >
          {m.paletteSearchFailed()}
          {/* It is gone after the click. Who is searching types on. */}
          <Button variant="outline" size="sm" onMouseDown={keepFocus} onClick={() => retries.map((retry) => retry())}>
            {uiRetry()}
          </Button>
        </div>
      )}
      <CommandFooter>
        <span className="flex gap-4">
          <KeyHint keys={['↑', '↓']} label={m.paletteHintSelect()} />
          <KeyHint keys={['enter']} label={m.paletteHintOpen()} />
        </span>
        <KeyHint keys={['escape']} label={uiClose()} />
      </CommandFooter>
    </Autocomplete>
  )
}

function ResultRow({ item, onChoose }: { item: PaletteItem; onChoose(): void }) {
  return (
    <AutocompleteItem value={item} className="scroll-my-8 gap-2.5 rounded-md sm:min-h-8" onClick={onChoose}>
      <span aria-hidden="true" className="grid size-4.5 shrink-0 place-items-center leading-none text-muted-foreground">
        {item.icon}
      </span>
      <span className="min-w-0">
        <span className="block truncate">{item.title}</span>
        {item.subtitle && <span className="block truncate text-xs text-muted-foreground">{item.subtitle}</span>}
      </span>
    </AutocompleteItem>
  )
}

function SearchSkeleton() {
  return (
    <div data-slot="command-search-skeleton" className="shrink-0 p-1">
      <CommandSkeletonRow titleWidth="w-2/5" subtitleWidth="w-4/5" />
      <CommandSkeletonRow titleWidth="w-1/2" subtitleWidth="w-2/3" />
      <CommandSkeletonRow titleWidth="w-1/3" subtitleWidth="w-3/4" />
    </div>
  )
}

function KeyHint({ keys, label }: { keys: readonly string[]; label: string }) {
  return (
    <span className="flex items-center gap-1">
      {keys.map((key) => (
        <Kbd key={key}>{keyCap(key)}</Kbd>
      ))}
      <span className="ms-0.5">{label}</span>
    </span>
  )
}
