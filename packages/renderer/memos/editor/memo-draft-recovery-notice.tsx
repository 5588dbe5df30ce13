import { isSameText, type MemoValue, type NoteDraft } from '#renderer/data/drafts/note-draft'
import { markdownToPlainText } from '#renderer/editor/memo-markdown/read-memo'
import * as m from '#renderer/messages/note-page'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { DraftNotice, DraftSection, DraftText } from './draft-notice'
import type { MemoSaveController } from './memo-save-state'
import { useSaveSnapshot } from './use-memo-saves'

interface MemoDraftRecoveryNoticeProps {
  controller: MemoSaveController
  /** A title holds no markdown. */
  isTitle?: boolean
}

/** Says what stands between a text and the backend, and offers competing versions. Usually renders nothing. */
export function MemoDraftRecoveryNotice({ controller, isTitle = false }: MemoDraftRecoveryNoticeProps) {
  const { recovery, hasFailed } = useSaveSnapshot(controller)
  const action = (label: string, onClick: () => void) => (
    <Button variant="outline" size="sm" onClick={onClick}>
      {label}
    </Button>
  )

  function notice() {
    if (recovery?.durable === false) {
      return <DraftNotice text={m.draftNotStored()}>{action(uiRetry(), controller.retryPersist)}</DraftNotice>
    }
    if (recovery?.blocked) {
      return <DraftNotice text={m.draftBlocked()}>{action(m.draftDiscard(), controller.discard)}</DraftNotice>
    }
    if (!hasFailed) return null
    const text = recovery === null ? m.memoNotSaved() : m.memoNotSavedKept()
    return <DraftNotice text={text}>{action(uiRetry(), () => void controller.flush())}</DraftNotice>
  }

  if (recovery === null || recovery.draft.alternatives.length === 0) return notice()
  const { draft, blocked } = recovery
  return (
    <>
      {notice()}
      <DraftSection
        key={String(draft.conflict)}
        title={draft.conflict ? m.draftConflictTitle() : m.draftVersionsTitle()}
        defaultOpen={draft.conflict}
      >
        {[draft.value, ...draft.alternatives].map((version) => (
          <DraftText
            key={`${version.color}:${version.content}`}
            label={versionLabel(draft, version)}
            text={isTitle ? version.content : markdownToPlainText(version.content)}
          >
            {!blocked &&
              (draft.conflict || version !== draft.value) &&
              action(m.draftUseVersion(), () => controller.choose(version))}
          </DraftText>
        ))}
        {draft.confirmed && action(m.draftDismissVersions(), controller.dismissAlternatives)}
      </DraftSection>
    </>
  )
}

function versionLabel({ value, base, conflict }: NoteDraft, version: MemoValue): string {
  if (version === value) return conflict ? m.draftVersionYours() : m.draftVersionCurrent()
  return conflict && isSameText(version, base) ? m.draftVersionElsewhere() : m.draftVersionOther()
}
