import { EventEmitter } from 'node:events'

/** A call that this runtime cannot perform or show, recorded for the control socket. */
export interface RecordedCall {
  /** Counts up from 1 over all calls. */
  number: number
  /** For example "dialog.showMessageBox" or "Tray.setToolTip". */
  name: string
  details: unknown
  /** The caller is waiting for a reply. */
  isWaiting: boolean
}

const KEPT_CALLS = 1000

const answers = new Map<number, (answer: unknown) => void>()
const targets = new Map<string, EventEmitter>()
let calls: RecordedCall[] = []
let lastNumber = 0

export const recorder = new EventEmitter<{ call: [call: RecordedCall] }>()

export function record(name: string, details?: unknown, isWaiting = false): RecordedCall {
  lastNumber += 1
  const call = { number: lastNumber, name, details, isWaiting }
  calls = [...calls.slice(1 - KEPT_CALLS), call]
  recorder.emit('call', call)
  return call
}

export function listCalls(): RecordedCall[] {
  return calls
}

/** Records a question and waits for its answer. */
export function recordQuestion(name: string, details: unknown): Promise<unknown> {
  const call = record(name, details, true)
  return new Promise((resolve) => {
    answers.set(call.number, (answer) => {
      call.isWaiting = false
      resolve(answer)
    })
  })
}

export function answerCall(number: number, answer: unknown): void {
  const resolve = answers.get(number)
  if (resolve === undefined) throw new Error(`No call ${number} waits for an answer`)
  answers.delete(number)
  resolve(answer)
}

/** Registers an object by name, so that its events can be triggered: "powerMonitor", "Tray:1". */
export function registerTarget(name: string, target: EventEmitter): void {
  targets.set(name, target)
}

export function removeTarget(name: string): void {
  targets.delete(name)
}

export function findTarget(name: string): EventEmitter {
  const target = targets.get(name)
  if (target === undefined) throw new Error(`No such object: ${name}. There are: ${[...targets.keys()].join(', ')}`)
  return target
}

/** Adds methods that only record their call, for effects that are purely cosmetic. */
export function recordOnly(type: { name: string; prototype: object }, names: readonly string[]): void {
  for (const name of names) {
    Object.defineProperty(type.prototype, name, {
      value: (...args: unknown[]) => void record(`${type.name}.${name}`, args),
      configurable: true,
    })
  }
}
