import { useStore } from '#renderer/foundation/browser/use-store'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { openPrompts } from './open-prompts'

const LeavePromptDialog = lazyPiece(async () => (await import('./leave-prompt-dialog')).LeavePromptDialog)

/** Lets the questions show without a connection. */
export const preloadLeavePrompts = LeavePromptDialog.preload

/** Shows the questions of every leave in this page, one at a time. */
export function LeavePromptHost() {
  const [prompt] = useStore(openPrompts)
  // Where its code is missing, the dialog closes, which is the answer that loses nothing.
  return prompt && <LeavePromptDialog prompt={prompt} onClose={prompt.stay} />
}
