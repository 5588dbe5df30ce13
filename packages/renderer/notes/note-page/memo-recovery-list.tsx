import { useState } from 'react'
import { areDraftsRestored, draftContextOf } from '#renderer/data/drafts/page-drafts'
import { discardListedDraft, type ListedDraft, listNoteDrafts } from '#renderer/data/drafts/stored-drafts'
import { copyFormatted } from '#renderer/editor/clipboard/copy-formatted'
import { markdownToPlainText } from '#renderer/editor/memo-markdown/read-memo'
import { copyWithToast } from '#renderer/foundation/browser/clipboard'
import { useStore } from '#renderer/foundation/browser/use-store'
import { DraftSection, DraftText } from '#renderer/memos/editor/draft-notice'
import { NOTE_TITLE_ID } from '#renderer/memos/editor/note-persistence'
import * as m from '#renderer/messages/note-page'
import { Button } from '#renderer/ui/button'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { toastApi } from '#renderer/ui/toast-api'

interface MemoRecoveryListProps {
  token: string
  noteId: string
  /** The texts whose drafts the page shows in their own place. */
  memoIds?: ReadonlySet<string>
}

/** The note's drafts that have no memo to go to, to copy or discard. */
export function MemoRecoveryList({ token, noteId, memoIds }: MemoRecoveryListProps) {
  const context = draftContextOf(token)
  useStore(context.storage.changeCount)
  useStore(areDraftsRestored)
  const [pending, setPending] = useState<ListedDraft | null>(null)
  const drafts = listNoteDrafts(context, noteId, memoIds).filter(({ texts }) => texts.some((text) => text.trim()))
  if (drafts.length === 0) return null

  function discard(): void {
    if (pending !== null && !discardListedDraft(context, pending)) toastApi.error(m.draftDiscardFailed())
    setPending(null)
  }

  return (
    <div data-slot="memo-recovery-list" className="mb-3 w-full">
      {drafts.map((draft) => (
        <DraftSection key={draft.key} title={draft.blocked ? m.draftLeftoverBlocked() : m.draftLeftover()}>
          {draft.texts.map((text) => (
            <LeftText key={text} text={text} isTitle={draft.memoId === NOTE_TITLE_ID} />
          ))}
          <Button variant="destructive" size="sm" onClick={() => setPending(draft)}>
            {m.draftDiscard()}
          </Button>
        </DraftSection>
      ))}
      <ConfirmDialog
        open={drafts.some(({ key, revision }) => key === pending?.key && revision === pending.revision)}
        title={m.draftDiscardTitle()}
        description={m.draftDiscardDescription()}
        confirmLabel={m.draftDiscard()}
        onOpenChange={() => setPending(null)}
        onConfirm={discard}
      />
    </div>
  )
}

function LeftText({ text, isTitle }: { text: string; isTitle: boolean }) {
  const plainText = isTitle ? text : markdownToPlainText(text)
  const copy = () => (isTitle ? copyWithToast(text) : copyFormatted(text, plainText))
  return (
    <DraftText label={m.draftVersionYours()} text={plainText}>
      <Button variant="outline" size="sm" onClick={() => void copy()}>
        {m.memoCopy()}
      </Button>
    </DraftText>
  )
}
