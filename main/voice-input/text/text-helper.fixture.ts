import type { HelperProcessOptions } from '#main/native-helpers/helper-process'
import { createNativeTransactionTransport } from './native-transaction-transport'

interface SentCommand {
  readonly type: string
  readonly id?: string
  readonly [field: string]: unknown
}

/** A transport with a fake helper: `runs` are the processes that it started, with everything sent to them. */
export function createTransportWithHelper() {
  const reports: string[] = []
  const runs: { process: HelperProcessOptions; sent: SentCommand[]; tell(event: object): void; exit(): void }[] = []
  const transport = createNativeTransactionTransport({
    log: { info() {}, warn() {}, error() {} },
    resolveDarwinHelperBinaryPath: (name) => `/bin/${name}`,
    startHelperProcess(process) {
      const sent: SentCommand[] = []
      runs.push({
        process,
        sent,
        tell: (event) => process.onLine(JSON.stringify(event)),
        exit: () => process.onExit({ code: 1, signal: null }),
      })
      return {
        isWritable: () => true,
        write: (command) => sent.push(command as SentCommand) > 0,
        endInput() {},
        kill: (signal) => sent.push({ type: signal }),
        detach() {},
      }
    },
    reportDesktopWarning: (message) => reports.push(message),
  })
  const run = (index = -1) => {
    const found = runs.at(index)
    if (!found) throw new Error('The helper was not started')
    return found
  }
  /** The id of the last request of this kind, for the answer to it. */
  const idOf = (type: string) => run().sent.findLast((command) => command.type === type)?.id ?? ''
  const typesOf = (index = -1) => run(index).sent.map(({ type }) => type)
  return { transport, reports, runs, run, idOf, typesOf }
}
