import { z } from 'zod'
import { untilAnswered } from '#renderer/foundation/changes/send-once'
import { createUnsavedKeeper, hasUnsaved, takeUnsaved } from '#renderer/shell/leave/unsaved-keeper'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { updateTodo } from './todo-repo'

const KEY_PREFIX = 'tessaloom.todo-tick:'

const tickSchema = z.object({ todoId: z.string(), isCompleted: z.boolean() })
type Tick = z.infer<typeof tickSchema>

/** Ticks a todo, or takes its tick back, once there is a connection. Until then it is kept on this device. */
export async function sendTick(token: string, tick: Tick): Promise<void> {
  const keeper = createUnsavedKeeper(KEY_PREFIX, token)
  keeper.keep(JSON.stringify(tick))
  await untilAnswered(token, {}, () => updateTodo(token, tick)).finally(keeper.dispose)
}

export const hasKeptTicks = (token: string): boolean => hasUnsaved(KEY_PREFIX, token, () => true)

/** Hands over the ticks that were not sent when a page or session of the account ended. */
export function takeKeptTicks(token: string, take: (tick: Tick) => void): Promise<void> {
  return takeUnsaved(KEY_PREFIX, token, (text) => {
    const tick = parseJsonAs(tickSchema, text)
    if (tick !== null) take(tick)
    return true
  })
}
