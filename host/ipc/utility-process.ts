/*
 * Runs a script in a child Node process and presents that process as an object that emits its
 * events. Outgoing messages carry ids in place of transferred ports; a PortRelay keeps the ends
 * behind those ids. Incoming frames either become a 'message' event or go to the relay. When the
 * child exits, its ports are closed first, then an unrequested failure is reported on the app, and
 * 'exit' comes last.
 */
import { type ChildProcess, fork } from 'node:child_process'
import { constants } from 'node:os'
import path from 'node:path'
import type { Readable } from 'node:stream'
import { emitOnApp } from '../app/app-events'
import { assertReady } from '../app/readiness'
import { HostObject } from '../host-object'
import { type MessagePortMain, type PortFrame, PortRelay } from './message-port'

interface ForkOptions {
  env?: NodeJS.ProcessEnv
  execArgv?: string[]
  cwd?: string
  stdio?: 'pipe' | 'ignore' | 'inherit'
  serviceName?: string
}

/** A message between the core and its child process, in either direction. */
export type ParentMessage = { type: 'message'; data: unknown; ports: string[] } | PortFrame

/**
 * Reported for every child alike; the caller's own serviceName option becomes the event's `name`
 * instead.
 */
const NODE_SERVICE = 'node.mojom.NodeService'

/**
 * Called for failed exits only, so a null signal means a nonzero exit code. SIGTERM gives
 * 'killed', SIGSEGV gives 'crashed'.
 */
function describeExit(signal: NodeJS.Signals | null): string {
  if (signal === null) return 'abnormal-exit'
  return ['SIGKILL', 'SIGTERM', 'SIGINT'].includes(signal) ? 'killed' : 'crashed'
}

class UtilityProcess extends HostObject {
  private readonly child: ChildProcess
  private readonly ports: PortRelay

  constructor(script: string, args: string[], { env, execArgv, cwd, stdio = 'inherit', serviceName }: ForkOptions) {
    super()
    // The script's path must come first: the child removes its own entry from argv and imports the
    // one that follows.
    this.child = fork(path.join(__dirname, 'utility.cjs'), [script, ...args], {
      env: env ?? process.env,
      execArgv: execArgv ?? [],
      cwd,
      stdio: ['ignore', stdio, stdio, 'ipc'],
      serialization: 'advanced',
    })
    // The child numbers its ids with the prefix 'child', so core1 and child1 can't collide.
    this.ports = new PortRelay('core', (frame) => this.send(frame))
    this.child.on('spawn', () => this.emit('spawn'))
    this.child.on('message', (message: ParentMessage) => this.receive(message))
    this.child.on('exit', (code, signal) => {
      this.ports.closeAll()
      // Node passes a null code when a signal ended the child. The signal's number stands in for
      // it: SIGKILL gives 9.
      const exitCode = signal === null ? Number(code) : constants.signals[signal]
      // An exit that the application asked for with kill() is not a lost process.
      if (exitCode !== 0 && !this.child.killed) {
        const name = serviceName ?? 'Node Utility Process'
        const reason = describeExit(signal)
        emitOnApp('child-process-gone', { type: 'Utility', reason, exitCode, serviceName: NODE_SERVICE, name })
      }
      this.emit('exit', exitCode)
    })
    this.child.on('error', (error) => this.emit('error', 'FatalError', String(error), ''))
  }

  static fork(script: string, args: string[] = [], options: ForkOptions = {}): UtilityProcess {
    assertReady('utilityProcess')
    return new UtilityProcess(script, args, options)
  }

  /**
   * Undefined again once the child has ended, whether by exit code or by signal.
   */
  get pid(): number | undefined {
    return this.child.exitCode === null && this.child.signalCode === null ? this.child.pid : undefined
  }

  /**
   * Null unless the child was forked with stdio 'pipe'.
   */
  get stdout(): Readable | null {
    return this.child.stdout
  }

  get stderr(): Readable | null {
    return this.child.stderr
  }

  postMessage(data: unknown, transfer: MessagePortMain[] = []): void {
    this.send({ type: 'message', data, ports: transfer.map((port) => this.ports.give(port)) })
  }

  /**
   * Sends SIGTERM. Once that succeeds, Node sets `killed`, which keeps the exit handler from
   * reporting a lost process.
   */
  kill(): boolean {
    return this.child.kill()
  }

  private send(message: ParentMessage): void {
    // A write to a child that has just died fails; its exit is reported separately.
    if (this.child.connected) this.child.send(message, () => {})
  }

  private receive(message: ParentMessage): void {
    if (message.type === 'message') this.emit('message', message.data)
    else this.ports.receive(message)
  }
}

/**
 * `fork` names its class rather than using `this`, so it also works detached from it.
 */
export const utilityProcess = { fork: UtilityProcess.fork }
