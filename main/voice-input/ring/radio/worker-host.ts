import path from 'node:path'
import type { Screen, utilityProcess } from 'electron'
import { expectChildProcessExit, registerOwnedUtilityProcess } from '#main/diagnostics/expected-process-exits'
import { redactDesktopLogText, redactRingBleLogMessage } from '#main/diagnostics/redact-log-text'
import { RING_BLE_SERVICE_NAME } from '../ports'
import { type HidScreenPixels, type RingWorkerRequest, toHidScreenPixels } from '../worker/ble-protocol'

interface RingWorkerProcess {
  post(request: RingWorkerRequest): void
  /** Kills it at once. */
  kill(): void
}

export interface RingWorkerListener {
  onMessage(message: unknown): void
  onExit(exitCode: number): void
}

/** What the worker's client needs of Electron. */
export interface RingWorkerHost {
  startWorker(listener: RingWorkerListener): RingWorkerProcess
  getHidScreenPixels(): HidScreenPixels
  onWorkerLog(entry: { readonly level: string; readonly event: string; readonly message: string }): void
}

export interface RingWorkerHostOptions {
  readonly utilityProcess: Pick<typeof utilityProcess, 'fork'>
  readonly screen: Pick<Screen, 'getPrimaryDisplay'>
  readonly isPackaged: boolean
  readonly userDataDir: string
}

/** A packaged application must not take simulated rings for real ones. */
function buildWorkerEnvironment({ isPackaged, userDataDir }: RingWorkerHostOptions): NodeJS.ProcessEnv {
  const { TESSALOOM_RING_SOCKET: _socket, TESSALOOM_PLATFORM: _platform, ...withoutSettings } = process.env
  const settings = isPackaged ? withoutSettings : process.env
  return { ...settings, TESSALOOM_RING_FLASH_FOLDER: path.join(userDataDir, 'ring-flashes') }
}

export function createRingWorkerHost(options: RingWorkerHostOptions): RingWorkerHost {
  const { utilityProcess, screen } = options

  function startWorker({ onMessage, onExit }: RingWorkerListener): RingWorkerProcess {
    registerOwnedUtilityProcess(RING_BLE_SERVICE_NAME)
    const child = utilityProcess.fork(path.join(__dirname, 'ring-ble-worker.js'), [], {
      serviceName: RING_BLE_SERVICE_NAME,
      stdio: 'inherit',
      // The Bluetooth permission stays the application's.
      disclaim: false,
      env: buildWorkerEnvironment(options),
    })
    child.on('message', onMessage).once('exit', onExit)
    // A fatal error is followed by "exit". Without a listener it would be thrown in the core.
    child.on('error', () => {})

    function forceKill(): void {
      expectChildProcessExit(RING_BLE_SERVICE_NAME)
      try {
        process.kill(Number(child.pid), 'SIGKILL')
      } catch {
        child.kill()
      }
    }

    return {
      post: (request) => child.postMessage(request),
      kill() {
        // Electron creates the process in the background, and cannot kill it before that.
        if (child.pid === undefined) child.once('spawn', forceKill)
        else forceKill()
      },
    }
  }

  return {
    startWorker,
    getHidScreenPixels: () => toHidScreenPixels(screen.getPrimaryDisplay()),
    onWorkerLog({ level, event, message }) {
      // The core's log captures the console, and redacts lines with this marker more strictly.
      console.info('[Ring BLE] [%s] %s %s', level, redactDesktopLogText(event), redactRingBleLogMessage(message))
    },
  }
}
