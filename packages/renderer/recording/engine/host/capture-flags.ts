import type { IpcReply } from '#shared/ipc/reply'

/** Tells the core about a flag whenever it changes. After a failed attempt the next report is sent again. */
export function createCaptureFlagReporter(send: (value: boolean) => Promise<IpcReply<void>>) {
  let lastSent: boolean | null = null
  return {
    report(value: boolean): void {
      if (value === lastSent) return
      lastSent = value
      const forget = () => {
        if (lastSent === value) lastSent = null
      }
      send(value).then((reply) => reply.success || forget(), forget)
    },
    invalidate(): void {
      lastSent = null
    },
  }
}
