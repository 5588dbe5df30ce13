import { createSerialQueue } from '#shared/async/serial-queue'
import { readCommands, sendEvent } from '../lib/json-lines'
import { readPrivacy } from '../lib/privacy-file'
import { openDisplay, readAtoms } from '../lib/x11/display'
import { handOverClipboard } from './clipboard-keeper'
import { createClipboardLender, type Decision } from './clipboard-loan'
import { createFrontProgramAccess } from './front-program'
import { createLatePastes } from './late-pastes'
import { commandSchema, type KeystrokeCommand, type KeystrokeEvent } from './protocol'
import { createSelectionOwner } from './selection-owner'
import { createSelectionReader } from './selection-reader'
import { createTextRequests } from './text-requests'

const send = (event: KeystrokeEvent) => sendEvent(event)

/** Handles the application's requests one at a time, until it closes the input or asks for a shutdown. */
export async function serveTransactions(): Promise<void> {
  const display = await openDisplay()
  const reader = await createSelectionReader(display)
  const owner = await createSelectionOwner(display)
  const latePastes = await createLatePastes(display, owner)
  const front = await createFrontProgramAccess(display, reader, owner)
  const isTrusted = () => readPrivacy().accessibility === 'granted'
  const lender = createClipboardLender(reader, owner, front.countCopies, send)
  const requests = await createTextRequests({ display, front, lender, owner, latePastes, isTrusted, send })
  const clipboards = Object.values(await readAtoms(display, ['CLIPBOARD', 'PRIMARY']))

  /** Pending requests, each with the function that passes on the application's decision. */
  const open = new Map<string, (decision: Awaited<Decision>) => void>()
  const enqueue = createSerialQueue()

  function reportIdle(): void {
    if (open.size === 0) send({ type: 'idle' })
  }

  function begin(id: string, serve: (decision: Decision) => Promise<void>, failure: KeystrokeEvent): void {
    const decision: Decision = new Promise((resolve) => open.set(id, resolve))
    enqueue(() => serve(decision))
      // The active window closed during the request.
      .catch(() => send(failure))
      .finally(() => {
        open.delete(id)
        reportIdle()
      })
  }

  async function observe(id: string): Promise<void> {
    // X11 programs do not report the position of their selection, only that of their window.
    const sourceRect = await front.readRectangle().catch(() => null)
    send({ type: 'observation', id, reason: 'geometry-unavailable', anchor: null, sourceRect })
  }

  async function end(): Promise<void> {
    for (const decide of open.values()) decide('cancel')
    await enqueue(async () => {
      const offers = await Promise.all(clipboards.map(owner.offered))
      const kept = clipboards.flatMap((selection, index) => {
        const formats = offers[index]
        return formats ? [{ selection, formats }] : []
      })
      if (kept.length > 0) await handOverClipboard({ kept, latePastes: latePastes.expected() })
    })
    process.exit(0)
  }

  function handleCommand(command: KeystrokeCommand): void {
    const { type } = command
    switch (type) {
      case 'configure':
        requests.allowCopying(command.compatibleSelectionRead)
        reportIdle()
        break
      case 'capture': {
        const result = { kind: 'uncertain', reason: 'target-unavailable' } as const
        begin(command.id, (decision) => requests.capture(command, decision), { type, id: command.id, result })
        break
      }
      case 'deliver': {
        const failure = { type: 'delivery', outcome: 'unknown', reason: 'target-unavailable' } as const
        begin(command.id, (decision) => requests.deliver(command, decision), { ...failure, id: command.id })
        break
      }
      case 'copy':
        begin(command.id, (decision) => requests.copy(command, decision), { type, id: command.id, outcome: 'failed' })
        break
      case 'commit':
        open.get(command.id)?.('commit')
        break
      case 'cancel':
        open.get(command.id)?.('cancel')
        requests.releaseTarget(command.id)
        break
      case 'observe_selection':
        void observe(command.id)
        break
      case 'shutdown':
        void end()
        break
    }
  }

  display.onClose(() => process.exit(1))
  process.on('SIGTERM', end)
  readCommands(commandSchema, handleCommand, end)
  send({ type: 'ready' })
}
