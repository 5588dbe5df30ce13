import { EventEmitter } from 'node:events'

/** Events that `app` emits on behalf of pages, windows and child processes, which cannot import it. */
export const appEvents = new EventEmitter<{ forward: [name: string, ...args: unknown[]] }>()

export function emitOnApp(name: string, ...args: unknown[]): void {
  appEvents.emit('forward', name, ...args)
}
