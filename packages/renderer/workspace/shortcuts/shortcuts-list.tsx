import { hasMacKeyboard, keyCap } from '#renderer/foundation/browser/keyboard-chords'
import { audioPause, audioPlay, audioPlayer } from '#renderer/messages/audio-workspace'
import {
  calendarNewEvent,
  calendarNext,
  calendarPrevious,
  calendarToday,
  calendarViews,
} from '#renderer/messages/calendar'
import * as m from '#renderer/messages/keyboard-shortcuts'
import { sidebarCalendar } from '#renderer/messages/sidebar'
import { uiBack, uiClose, uiUndo } from '#renderer/messages/ui'
import { historyForward, paletteTitle, toggleSidebar } from '#renderer/messages/workspace'
import { useFrameLayout } from '#renderer/shell/columns/workspace-layout'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { Kbd } from '#renderer/ui/kbd'

interface Shortcut {
  readonly label: string
  readonly keys: readonly string[]
}

function shortcutCatalogue(hasNavigation: boolean): { label: string; items: Shortcut[] }[] {
  const general = [
    { label: m.shortcutsTitle(), keys: ['?'] },
    { label: uiClose(), keys: ['escape'] },
  ]
  const navigation = [
    { label: paletteTitle(), keys: ['mod', 'K'] },
    { label: toggleSidebar(), keys: ['mod', 'B'] },
    { label: uiBack(), keys: hasMacKeyboard() ? ['mod', '['] : ['alt', '←'] },
    { label: historyForward(), keys: hasMacKeyboard() ? ['mod', ']'] : ['alt', '→'] },
    { label: m.shortcutNextColumn(), keys: ['F6'] },
    { label: m.shortcutInList(), keys: ['↑', '↓'] },
  ]
  const writing = [
    { label: m.shortcutBold(), keys: ['mod', 'B'] },
    { label: m.shortcutItalic(), keys: ['mod', 'I'] },
    { label: uiUndo(), keys: ['mod', 'Z'] },
    { label: m.shortcutRedo(), keys: ['mod', 'shift', 'Z'] },
    { label: m.shortcutToolbar(), keys: ['alt', 'F10'] },
    { label: m.shortcutFinish(), keys: ['mod', 'enter'] },
  ]
  const calendar = [
    { label: calendarToday(), keys: ['T'] },
    { label: calendarNewEvent(), keys: ['N'] },
    { label: calendarPrevious(), keys: ['←'] },
    { label: calendarNext(), keys: ['→'] },
    { label: calendarViews(), keys: ['1', '2', '3'] },
  ]
  const player = [
    { label: `${audioPlay()} / ${audioPause()}`, keys: ['Space'] },
    { label: m.shortcutSkip(), keys: ['←', '→'] },
  ]
  return [
    ...(hasNavigation ? [{ label: m.shortcutsNavigation(), items: navigation }] : []),
    { label: m.shortcutsWriting(), items: writing },
    ...(hasNavigation ? [{ label: sidebarCalendar(), items: calendar }] : []),
    { label: audioPlayer(), items: player },
    { label: m.shortcutsGeneral(), items: general },
  ]
}

export function ShortcutsList({ open, onOpenChange }: { open: boolean; onOpenChange(open: boolean): void }) {
  const groups = shortcutCatalogue(useFrameLayout().navigationEnabled)
  return (
    <Dialog open={open} onOpenChange={(isOpen) => onOpenChange(isOpen)}>
      <DialogContent className="p-5 sm:max-w-160">
        <DialogHeader>
          <DialogTitle>{m.shortcutsTitle()}</DialogTitle>
          <DialogDescription>
            {m.shortcutsCloseLead()} <Kbd>Esc</Kbd> {m.shortcutsCloseTail()}
          </DialogDescription>
        </DialogHeader>
        <div className="grid grid-cols-1 gap-x-10 gap-y-5 sm:grid-cols-2">
          {groups.map(({ label, items }) => (
            <section key={label}>
              <h3 className="mb-1 text-xs font-medium text-muted-foreground">{label}</h3>
              <dl>
                {items.map((item) => (
                  <ShortcutRow key={item.label} label={item.label} keys={item.keys.map(keyCap)} />
                ))}
              </dl>
            </section>
          ))}
        </div>
      </DialogContent>
    </Dialog>
  )
}

function ShortcutRow({ label, keys }: Shortcut) {
  return (
    <div className="flex h-7 items-center justify-between gap-3 text-row">
      <dt className="truncate" title={label}>
        {label}
      </dt>
      <dd className="flex shrink-0 gap-1">
        {keys.map((key) => (
          <Kbd key={key}>{key}</Kbd>
        ))}
      </dd>
    </div>
  )
}
