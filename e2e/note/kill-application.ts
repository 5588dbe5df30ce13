import { execFileSync } from 'node:child_process'
import type { Application } from '../lib/application'

/** Returns a function that kills the application and its browser at once, so that neither gets to write anything. */
export function prepareKill({ process: root }: Pick<Application, 'process'>): () => void {
  const rows = execFileSync('ps', ['-A', '-o', 'pid=,ppid='], { encoding: 'utf8' }).trim().split('\n')
  const processes = rows.map((row) => row.trim().split(/\s+/).map(Number))
  const family = root.pid === undefined ? [] : [root.pid]
  for (const parent of family) family.push(...processes.flatMap(([pid, ppid]) => (ppid === parent && pid ? pid : [])))

  return () => {
    for (const signal of ['SIGSTOP', 'SIGKILL']) {
      for (const pid of family) {
        try {
          process.kill(pid, signal)
        } catch {
          // It has ended already.
        }
      }
    }
  }
}
