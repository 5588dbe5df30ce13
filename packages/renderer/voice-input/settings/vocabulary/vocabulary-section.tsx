import { areDraftsRestored } from '#renderer/data/drafts/page-drafts'
import { useStore } from '#renderer/foundation/browser/use-store'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { useLocale } from '#renderer/messages/locale'
import * as m from '#renderer/messages/voice-input-settings'
import { SettingsDivider, SettingsLoadErrorRow, SettingsRow } from '#renderer/shell/settings-parts/rows'
import { SettingsCard, SettingsSectionBlock, SettingsSectionBody } from '#renderer/shell/settings-parts/section-block'
import { Button } from '#renderer/ui/button'
import { resolveDictationLanguage } from '#shared/voice-input-domain/dictation-language'
import { useLoadedVoiceInputSettings } from '../voice-input-settings'
import { saveVoiceSettings } from '../voice-keyboard-actions'
import { NewWordsForm } from './new-words-form'
import { VocabularyLanguagePicker } from './pickers'
import { useVocabulary } from './use-vocabulary'
import { validateVocabularyWords } from './validate-words'
import { VocabularyWordChip } from './word-chip'

function WordList({ words, onRemove }: { words: readonly string[]; onRemove: (word: string) => void }) {
  return (
    <ul aria-label={m.vocabularyWords()} className="flex flex-wrap gap-1.5 py-3">
      {words.map((word) => (
        <VocabularyWordChip key={word} word={word} status="valid">
          <Button
            variant="ghost"
            size="icon-sm"
            className="-me-2.5 rounded-full"
            aria-label={m.vocabularyRemove({ word })}
            onClick={() => onRemove(word)}
          >
            <ControlIconClose />
          </Button>
        </VocabularyWordChip>
      ))}
    </ul>
  )
}

export function VocabularySection() {
  const settings = useLoadedVoiceInputSettings()
  const { locale } = useLocale()
  const { words, isLoading, maxWords, reload, change } = useVocabulary()
  const isRestored = useStore(areDraftsRestored)

  // Checked again, against the list as the backend has it by then.
  const add = (added: readonly string[]) =>
    change((stored) => [...validateVocabularyWords(added.join(), stored, maxWords).validWords, ...stored])
  const remove = (removed: string) => void change((stored) => stored.filter((word) => word !== removed))
  const count = words && (
    <span className="tabular-nums">{m.vocabularyCount({ used: words.length, max: maxWords })}</span>
  )

  return (
    <SettingsSectionBody loading={false}>
      {settings !== null && (
        <SettingsCard>
          <SettingsRow
            label={m.vocabularyLanguage()}
            description={m.vocabularyLanguageDetail()}
            control={
              <VocabularyLanguagePicker
                value={resolveDictationLanguage(settings.sttLanguage, locale)}
                onChange={(sttLanguage) => void saveVoiceSettings({ sttLanguage })}
              />
            }
          />
        </SettingsCard>
      )}
      <SettingsSectionBody loading={isLoading || !isRestored}>
        <SettingsSectionBlock title={m.vocabularyWords()} preserveCase action={count}>
          {words === undefined ? (
            <SettingsLoadErrorRow onRetry={reload} />
          ) : (
            <>
              <NewWordsForm words={words} maxWords={maxWords} onAdd={add} />
              <p className="pb-3 text-xs text-muted-foreground">{m.vocabularyWordsDetail()}</p>
              {words.length > 0 && (
                <>
                  <SettingsDivider />
                  <WordList words={words} onRemove={remove} />
                </>
              )}
            </>
          )}
        </SettingsSectionBlock>
      </SettingsSectionBody>
    </SettingsSectionBody>
  )
}
