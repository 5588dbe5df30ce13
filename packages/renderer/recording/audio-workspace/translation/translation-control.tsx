/*
 * Renders the translation part of the audio workspace: a status line beside a menu of target
 * languages. What it shows comes from the MemoTranslation object, and choices go back through its
 * `choose` and `retry`. The one piece of state held here is a language waiting for confirmation,
 * because picking it would overwrite a stored translation.
 */
import { Menu } from '@base-ui/react/menu'
import { useState } from 'react'
import { MaterialSymbolIconError, MaterialSymbolIconTranslate } from '#renderer/icons/audio-icons'
import { InterfaceIconChevronDown } from '#renderer/icons/workspace-icons'
import * as m from '#renderer/messages/audio-workspace'
import { Button } from '#renderer/ui/button'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { DropdownMenu, DropdownMenuSeparator, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { MENU_ROW } from '#renderer/ui/popup-look'
import { Spinner } from '#renderer/ui/spinner'
import { TranslationCheckMark, TranslationTargetMenu } from '../../translation/translation-target-menu'
import { translationTargetLabel } from '../../translation/translation-targets'
import type { MemoTranslation } from './use-memo-translation'

/**
 * The menu's value for "no translation". It stands for null in both directions: `language ?? OFF`
 * on the way in, and `choose` turns it back on the way out.
 */
const OFF = 'off'

/** The status line and the menu of languages. A read-only audio offers only the translation that it has. */
export function TranslationControl({ translation }: { translation: MemoTranslation }) {
  const { language, storedLanguage, canTranslate } = translation
  const [replacement, setReplacement] = useState<string | null>(null)
  // A reader who may not translate has nothing to pick when no translation is stored, so the whole
  // control disappears.
  if (!canTranslate && storedLanguage === null) return null

  // Turning the translation off needs no question. A replacing language is only remembered here,
  // which opens the dialog; `translation.choose` runs once the user confirms.
  function choose(value: string): void {
    if (value === OFF) translation.choose(null)
    else if (translation.wouldReplace(value)) setReplacement(value)
    else translation.choose(value)
  }

  const originalRow = (
    <>
      <Menu.RadioItem value={OFF} closeOnClick className={MENU_ROW}>
        <TranslationCheckMark selected={language === null} />
        {m.translationOff()}
      </Menu.RadioItem>
      <DropdownMenuSeparator />
    </>
  )
  return (
    <div className="ms-auto flex min-w-0 items-center gap-2">
      <TranslationStatus translation={translation} />
      <DropdownMenu>
        <DropdownMenuTrigger
          aria-description={language ? m.translate() : undefined}
          render={<Button variant="outline" />}
        >
          <MaterialSymbolIconTranslate />
          {language ? translationTargetLabel(language) : m.translate()}
          <InterfaceIconChevronDown className="size-3" />
        </DropdownMenuTrigger>
        <TranslationTargetMenu
          align="end"
          value={language ?? OFF}
          header={originalRow}
          disabled={(value) => !canTranslate && value !== storedLanguage}
          onChange={choose}
        />
      </DropdownMenu>
      <ConfirmDialog
        open={replacement !== null}
        title={m.translationReplaceTitle()}
        description={m.translationReplaceDescription()}
        confirmLabel={m.translationReplace()}
        onOpenChange={() => setReplacement(null)}
        onConfirm={() => {
          // The menu is closed by now, so the language comes from state. Clearing it afterwards
          // closes the dialog; cancelling clears it too and leaves the translation as it was.
          if (replacement !== null) translation.choose(replacement)
          setReplacement(null)
        }}
      />
    </div>
  )
}

/**
 * Work in progress is plain text with a spinner, and idle shows nothing. The remaining kinds
 * (unconfirmed, interrupted, failed and partial) become a button whose label already names the
 * remedy, so one `retry` serves them all. The `output` element lets screen readers announce the
 * changes.
 */
function TranslationStatus({ translation: { status, retry } }: { translation: MemoTranslation }) {
  const isWorking = status.kind === 'running' || status.kind === 'confirming'
  return (
    <output className="flex min-w-0 items-center gap-1.5 text-xs text-muted-foreground tabular-nums">
      {isWorking && <Spinner aria-hidden="true" className="size-3" />}
      {isWorking && status.label}
      {!isWorking && status.kind !== 'idle' && (
        <Button variant="ghost" className="text-warning hover:text-warning" onClick={retry}>
          <MaterialSymbolIconError />
          {status.label}
        </Button>
      )}
    </output>
  )
}
