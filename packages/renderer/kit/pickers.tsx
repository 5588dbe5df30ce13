/*
 * Renders three plates of input controls: pickers and tabs, calendars, and lists with progress.
 * The first plate leaves selection to the controls by giving them default values, while the other
 * two hold the chosen dates and the volume in React state and pass them back down. The constant
 * lists at the top feed both the controls and their items. Nothing is saved, so a remount brings
 * the starting values back.
 */
import { useState } from 'react'
import type { DateRange } from 'react-day-picker'
import { ControlIconSearch } from '#renderer/icons/control-icons'
import {
  Autocomplete,
  AutocompleteEmpty,
  AutocompleteInput,
  AutocompleteItem,
  AutocompleteList,
} from '#renderer/ui/autocomplete'
import { Button } from '#renderer/ui/button'
import { Calendar } from '#renderer/ui/calendar'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#renderer/ui/collapsible'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'
import { Progress } from '#renderer/ui/progress'
import { ScrollArea } from '#renderer/ui/scroll-area'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#renderer/ui/select'
import { Separator } from '#renderer/ui/separator'
import { Skeleton } from '#renderer/ui/skeleton'
import { Slider } from '#renderer/ui/slider'
import { Tabs, TabsList, TabsPanel, TabsTrigger } from '#renderer/ui/tabs'
import { Plate, Row } from './plate'

/**
 * The select gets this list as its items and also maps it to options, so the two agree. Values
 * must be unique, as they are the React keys, and 'desk' must stay among them because it is the
 * default.
 */
const MICROPHONES = [
  { value: 'default', label: 'System default' },
  { value: 'desk', label: 'Desk microphone, second input, left channel' },
  { value: 'headset', label: 'Headset' },
]

/**
 * Used twice in the lists plate, as items to search and as text to scroll. Each string is its own
 * key and value, so a duplicate would clash.
 */
const LANGUAGES = ['Deutsch', 'English', 'Español', 'Français', 'Português', '日本語', '简体中文', '繁體中文']

export function PickersPlate() {
  // The tabs are drawn once for each list variant, and each copy keeps its own selection. The
  // "Notes" tab is disabled and has no panel; enabling it without adding one would leave nothing
  // to show under it.
  return (
    <Plate title="Pickers and tabs" className="col-span-5">
      <Row label="Select">
        <Select items={MICROPHONES} defaultValue="desk">
          <SelectTrigger aria-label="Microphone" className="h-8 w-60 text-row">
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            {MICROPHONES.map(({ value, label }) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </Row>
      <Row label="Popover">
        <Popover>
          <PopoverTrigger asChild>
            <Button variant="outline">When</Button>
          </PopoverTrigger>
          <PopoverContent aria-label="When">High water on Saturday is at 16:38.</PopoverContent>
        </Popover>
      </Row>
      {(['default', 'line'] as const).map((variant) => (
        <Row key={variant} label="Tabs">
          <Tabs defaultValue="summary">
            <TabsList variant={variant}>
              <TabsTrigger value="summary">Summary</TabsTrigger>
              <TabsTrigger value="transcript">Transcript</TabsTrigger>
              <TabsTrigger value="notes" disabled>
                Notes
              </TabsTrigger>
            </TabsList>
            <TabsPanel value="summary" className="text-xs text-muted-foreground">
              The mill ran on the ebb only.
            </TabsPanel>
            <TabsPanel value="transcript" className="text-xs text-muted-foreground">
              “You did not sleep at night.”
            </TabsPanel>
          </Tabs>
        </Row>
      ))}
    </Plate>
  )
}

export function DatePlate() {
  // Months count from zero in the Date constructor, so 4 is May and this range runs from 11 to 14
  // May 2026 in local time. The type admits undefined because the calendar reports that when the
  // range is cleared.
  const [range, setRange] = useState<DateRange | undefined>({ from: new Date(2026, 4, 11), to: new Date(2026, 4, 14) })
  const [day, setDay] = useState<Date | undefined>(new Date(2026, 4, 18))
  // Both calendars open on May 2026, where the selected days lie. The dropdown reaches from
  // January 2020 (month 0) to December 2030 (month 11).
  return (
    <Plate title="Date picker" className="col-span-7">
      <div className="flex flex-wrap gap-6">
        <Calendar mode="range" defaultMonth={new Date(2026, 4)} selected={range} onSelect={setRange} />
        <Calendar
          mode="single"
          captionLayout="dropdown"
          defaultMonth={new Date(2026, 4)}
          startMonth={new Date(2020, 0)}
          endMonth={new Date(2030, 11)}
          selected={day}
          onSelect={setDay}
        />
      </div>
    </Plate>
  )
}

export function ListsPlate() {
  // One number drives both the slider and the progress bar: moving the slider from 40 to 70 moves
  // the bar to 70 as well.
  const [volume, setVolume] = useState(40)
  return (
    <Plate title="Lists, progress and waiting" className="col-span-5">
      <div className="flex flex-col gap-3">
        <Autocomplete items={LANGUAGES} inline open>
          <AutocompleteInput aria-label="Search languages" placeholder="Search" startAddon={<ControlIconSearch />} />
          <AutocompleteEmpty>Nothing found</AutocompleteEmpty>
          <AutocompleteList className="max-h-40">
            {(language: string) => (
              <AutocompleteItem key={language} value={language}>
                {language}
              </AutocompleteItem>
            )}
          </AutocompleteList>
        </Autocomplete>
        <Separator />
        <Slider label="Volume" value={volume} onValueChange={setVolume} />
        <Progress value={volume} aria-label="Upload" />
        <Collapsible>
          <CollapsibleTrigger className="text-xs text-muted-foreground">Show the details</CollapsibleTrigger>
          <CollapsibleContent className="text-xs">Everything until 41:07 is kept on this computer.</CollapsibleContent>
        </Collapsible>
        <ScrollArea isText className="h-16 rounded-md bg-muted" viewportClassName="px-2 py-1 text-xs">
          {LANGUAGES.map((language) => (
            <p key={language}>{language}</p>
          ))}
        </ScrollArea>
        <div className="flex flex-col gap-2">
          <Skeleton className="h-3 w-2/3" />
          <Skeleton variant="shimmer" className="h-3 w-1/2" />
        </div>
      </div>
    </Plate>
  )
}
