/*
 * Lets the user type or paste several vocabulary words, shows how each was judged, and submits the
 * valid ones. Each render validates the text again against the saved words and the quota, so
 * chips, problem messages and the button follow from one result. The text is also written to
 * account-scoped storage on each change, and is read back when the form mounts. After a successful
 * save only the refused words stay in the field.
 */
import { type FormEvent, useId, useState } from 'react'
import { z } from 'zod'
import { draftContextOf } from '#renderer/data/drafts/page-drafts'
import { pasteInOneLine } from '#renderer/foundation/browser/clipboard'
import { readAccountScopedStorage } from '#renderer/foundation/session/account-storage'
import { useAccessToken } from '#renderer/foundation/session/session'
import { uiListSeparator } from '#renderer/messages/ui'
import * as m from '#renderer/messages/voice-input-settings'
import { Button } from '#renderer/ui/button'
import { Input } from '#renderer/ui/input'
import { type VocabularyValidation, validateVocabularyWords } from './validate-words'
import { VocabularyWordChip } from './word-chip'

/** Words that are typed but not added are still there when the section, or the window, opens again. */
const STORAGE_PREFIX = 'tessaloom.unsaved.vocabulary:'
/**
 * What is read back is checked against this shape, so the writer below must keep to it.
 */
const storedSchema = z.object({ text: z.string() })

/**
 * Gives at most one message for each kind of problem, naming the words concerned. With two words
 * that are too long and no other problem, the result is a single message that lists both.
 */
function describeProblems({ tooLongWords, duplicateWords, overQuotaWords }: VocabularyValidation): string[] {
  const problems = [
    { candidates: tooLongWords, describe: m.vocabularyTooLong },
    { candidates: duplicateWords, describe: m.vocabularyDuplicate },
    { candidates: overQuotaWords, describe: m.vocabularyFull },
  ]
  return problems
    .filter(({ candidates }) => candidates.length > 0)
    .map(({ candidates, describe }) => describe({ words: candidates.map(({ word }) => word).join(uiListSeparator()) }))
}

interface NewWordsFormProps {
  readonly words: readonly string[]
  readonly maxWords: number
  /** Resolves to whether the words were saved. */
  readonly onAdd: (words: readonly string[]) => Promise<boolean>
}

/** Adds the valid words and leaves the others in the field, to be corrected. */
export function NewWordsForm({ words, maxWords, onAdd }: NewWordsFormProps) {
  const { storage, account } = draftContextOf(useAccessToken())
  // The initializer reads storage only on mount; later renders use the state.
  const [text, showText] = useState(() => {
    const stored = storage.read(STORAGE_PREFIX + account(), storedSchema)
    // Earlier versions stored the bare text.
    return stored?.text ?? readAccountScopedStorage(STORAGE_PREFIX) ?? ''
  })
  const [isSaving, setSaving] = useState(false)
  const problemsId = useId()
  // Derived on each render and not stored, so it cannot lag behind the text or a changed word
  // list.
  const validation = validateVocabularyWords(text, words, maxWords)
  const { candidates, validWords, hasError } = validation
  const canAdd = validWords.length > 0 && !isSaving

  // Changes to the text must go through here, so that the field and the stored draft stay equal.
  // An empty field is written as null, not as a draft with empty text.
  function setText(next: string): void {
    showText(next)
    storage.write(STORAGE_PREFIX + account(), next === '' ? null : { text: next })
  }

  async function add(event: FormEvent): Promise<void> {
    event.preventDefault()
    // Needed because the button is only marked with aria-disabled, which does not stop a submit;
    // the Enter key also arrives here.
    if (!canAdd) return
    setSaving(true)
    // Collected before the wait, from the same validation as the words being sent. The field is
    // read-only during the save, so no typing is lost when the text is replaced.
    const refused = candidates.filter(({ status }) => status !== 'valid').map(({ word }) => word)
    // If alpha is valid and beta and gamma are not, the field then holds "beta, gamma". When the
    // save reports false, the text stays as it was for another try.
    if (await onAdd(validWords)) setText(refused.join(', '))
    setSaving(false)
  }

  // The chip keys are lower-cased words, so the candidates must differ by more than case.
  return (
    <form className="py-3" onSubmit={(event) => void add(event)}>
      <div className="flex gap-2">
        <Input
          value={text}
          readOnly={isSaving}
          spellCheck={false}
          aria-label={m.vocabularyNewWords()}
          aria-invalid={hasError}
          aria-describedby={problemsId}
          placeholder={m.vocabularyPlaceholder()}
          className="h-8"
          onValueChange={setText}
          // The field itself would join the lines of a list into one word.
          onPaste={(event) => pasteInOneLine(event, ', ')}
        />
        <Button type="submit" size="lg" className="px-3.5" aria-disabled={!canAdd} aria-busy={isSaving}>
          {m.vocabularyAdd()}
        </Button>
      </div>
      <ul className="mt-2.5 flex flex-wrap gap-1.5 empty:hidden">
        {candidates.map(({ word, status }) => (
          <VocabularyWordChip key={word.toLowerCase()} word={word} status={status} />
        ))}
      </ul>
      <div id={problemsId} aria-live="polite" className="text-xs wrap-anywhere text-destructive">
        {describeProblems(validation).map((problem) => (
          <p key={problem} className="line-clamp-2 first:mt-2">
            {problem}
          </p>
        ))}
      </div>
    </form>
  )
}
