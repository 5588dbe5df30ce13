import { lazy, Suspense } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { openPrompts } from './open-prompts'

const LeavePromptDialog = lazy(async () => ({ default: (await import('./leave-prompt-dialog')).LeavePromptDialog }))

/** Shows the questions of every leave in this page, one at a time. */
export function LeavePromptHost() {
  const [prompt] = useStore(openPrompts)
  return <Suspense>{prompt && <LeavePromptDialog prompt={prompt} />}</Suspense>
}
