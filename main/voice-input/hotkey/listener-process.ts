import type { HostPlatform } from '#main/lib/host-platform'
import type { HelperProcess, StartHelperProcess } from '#main/native-helpers/helper-process'
import type { DesktopKeys } from './desktop-keys'
import type { HotkeyCoordinatorEvent } from './hotkey-coordinator-state'
import { FN_LISTENER_BINARY, type HotkeyCommand, parseHotkeyDaemonEvent } from './hotkey-protocol'

export interface ListenerProcessOptions {
  readonly platform: HostPlatform
  /** The application's own process, which the listener belongs to. */
  readonly hostPid: number
  readonly startHelperProcess: StartHelperProcess
  readonly keys: DesktopKeys
  resolveDarwinHelperBinaryPath(binaryName: string): string | null
}

/** The one listener process that is driven at a time, known by the coordinator's id for it. */
export interface ListenerProcess {
  /** Waits while another application has the keys. */
  spawn(processId: number): void
  /** Asks the listener to end. It reports nothing more. */
  stop(processId: number): void
  /** False when the line was not taken, or the process is not the current one. */
  write(processId: number | null, command: HotkeyCommand): boolean
  isWritable(): boolean
}

export function createListenerProcess(
  options: ListenerProcessOptions,
  dispatch: (event: HotkeyCoordinatorEvent) => void,
): ListenerProcess {
  let awaitedId: number | null = null
  let current: { readonly processId: number; readonly helper: HelperProcess } | null = null

  const helperOf = (processId: number | null) => (current?.processId === processId ? current?.helper : undefined)

  function forget(processId: number): void {
    if (current?.processId === processId) current = null
  }

  function start(processId: number, path: string): HelperProcess {
    const helper = options.startHelperProcess({
      path,
      args: ['--host-pid', String(options.hostPid)],
      onLine(line) {
        const event = parseHotkeyDaemonEvent(line)
        if (event) dispatch({ type: 'DAEMON_EVENT', processId, event })
      },
      // Its output is no longer line-based. Its exit is handled like any other listener failure.
      onOverflow: () => helper.kill('SIGTERM'),
      onInputError: () => dispatch({ type: 'CHILD_STDIN_ERROR', processId }),
      onError: () => failSpawn(processId),
      onExited: () => dispatch({ type: 'CHILD_EXITED', processId }),
      onExit(exit) {
        forget(processId)
        dispatch({ type: 'CHILD_CLOSED', processId, ...exit })
      },
    })
    return helper
  }

  function launch(processId: number, helperBinaryPath: string): void {
    try {
      current = { processId, helper: start(processId, helperBinaryPath) }
    } catch {
      // The system refused at once. The next attempt comes as after any other failure.
      failSpawn(processId)
      return
    }
    dispatch({ type: 'CHILD_SPAWNED', processId, helperBinaryPath })
  }

  function failSpawn(processId: number): void {
    forget(processId)
    dispatch({ type: 'CHILD_SPAWN_ERROR', processId })
  }

  return {
    spawn(processId) {
      if (options.platform.os !== 'mac') {
        dispatch({ type: 'CHILD_SPAWN_REJECTED', processId, reason: 'unsupported_platform' })
        return
      }
      const helperBinaryPath = options.resolveDarwinHelperBinaryPath(FN_LISTENER_BINARY)
      if (helperBinaryPath === null) {
        dispatch({ type: 'CHILD_SPAWN_REJECTED', processId, reason: 'missing_binary' })
        return
      }
      awaitedId = processId
      options.keys.take({
        onFree() {
          if (awaitedId === processId) launch(processId, helperBinaryPath)
        },
        onTaken: (holder) => dispatch({ type: 'KEYS_TAKEN', processId, holder }),
      })
    },
    stop(processId) {
      awaitedId = null
      const helper = helperOf(processId)
      forget(processId)
      helper?.detach()
      helper?.write({ type: 'shutdown' })
      helper?.kill('SIGTERM')
    },
    write: (processId, command) => helperOf(processId)?.write(command) ?? false,
    isWritable: () => current?.helper.isWritable() ?? false,
  }
}
