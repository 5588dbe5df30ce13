/*
 * Shows the keyboard shortcuts in a dialog whose open state belongs to the caller. On each render
 * the catalogue is built anew from message functions and the kind of keyboard, then drawn as one
 * section per group with a row per shortcut. Key names stay abstract, like `mod`, until `keyCap`
 * turns them into what the row prints. The list only describes shortcuts and binds no keys, so a
 * change here must match the code that handles them.
 */
import { hasMacKeyboard, keyCap } from '#renderer/foundation/browser/keyboard-chords'
import * as m from '#renderer/messages/keyboard-shortcuts'
import { uiBack, uiClose } from '#renderer/messages/ui'
import { historyForward, paletteTitle, toggleSidebar } from '#renderer/messages/workspace'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { Kbd } from '#renderer/ui/kbd'
import { useFrameLayout } from '../columns/workspace-layout'

interface Shortcut {
  /**
   * Also the React key of the row, so it must be unique within its group.
   */
  readonly label: string
  readonly keys: readonly string[]
}

function shortcutCatalogue(hasNavigation: boolean): { label: string; items: Shortcut[] }[] {
  const general = [
    { label: m.shortcutsTitle(), keys: ['?'] },
    { label: uiClose(), keys: ['escape'] },
  ]
  // Back and forward follow the keyboard: `mod` with a bracket on a Mac one, `alt` with an arrow
  // elsewhere.
  const navigation = [
    { label: paletteTitle(), keys: ['mod', 'K'] },
    { label: toggleSidebar(), keys: ['mod', 'B'] },
    { label: uiBack(), keys: hasMacKeyboard() ? ['mod', '['] : ['alt', '←'] },
    { label: historyForward(), keys: hasMacKeyboard() ? ['mod', ']'] : ['alt', '→'] },
  ]
  const writing = [
    { label: m.shortcutBold(), keys: ['mod', 'B'] },
    { label: m.shortcutItalic(), keys: ['mod', 'I'] },
    { label: m.shortcutUndo(), keys: ['mod', 'Z'] },
    { label: m.shortcutRedo(), keys: ['mod', 'shift', 'Z'] },
  ]
  // Without navigation in the frame its group is left out whole, heading included, and writing
  // comes first.
  return [
    ...(hasNavigation ? [{ label: m.shortcutsNavigation(), items: navigation }] : []),
    { label: m.shortcutsWriting(), items: writing },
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

/**
 * Takes finished captions, not key names. The caption is also the React key, so one shortcut must
 * not hold the same caption twice.
 */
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
