import { createContext, type ReactNode, useContext, useMemo, useState } from 'react'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import type { Topic, TopicType } from '#shared/backend-api/topics'
import type { TopicDialogTarget } from './topic-dialog'

const TopicDialog = lazyPiece(async () => (await import('./topic-dialog')).TopicDialog)

interface TopicDialogOpener {
  openCreateDialog(type?: TopicType): void
  openEditDialog(topic: Topic): void
}

const TopicDialogContext = createContext<TopicDialogOpener | null>(null)

export function useTopicDialog(): TopicDialogOpener {
  const opener = useContext(TopicDialogContext)
  if (opener === null) throw new Error('useTopicDialog must be used within TopicDialogProvider')
  return opener
}

/** Offers the dialog that creates and edits folders and smart topics. Its code loads when it is first opened. */
export function TopicDialogProvider({ children }: { children: ReactNode }) {
  const [state, setState] = useState<{ target: TopicDialogTarget; isOpen: boolean; count: number }>()

  const opener = useMemo((): TopicDialogOpener => {
    const open = (target: TopicDialogTarget) =>
      setState((last) => ({ target, isOpen: true, count: (last?.count ?? 0) + 1 }))
    return {
      openCreateDialog: (type = 'smart') => open({ type }),
      openEditDialog: (topic) => open({ type: topic.type, topic }),
    }
  }, [])

  // A save that ends late must not close the dialog that was opened after it.
  const close = () => setState((last) => (last && last.count === state?.count ? { ...last, isOpen: false } : last))

  return (
    <TopicDialogContext value={opener}>
      {children}
      {state && <TopicDialog key={state.count} {...state.target} open={state.isOpen} onClose={close} />}
    </TopicDialogContext>
  )
}
