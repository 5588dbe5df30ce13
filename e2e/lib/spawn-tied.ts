import { spawn } from 'node:child_process'

/** Like `spawn`, but the system ends the program when this process dies: a killed test run leaves nothing behind. */
export const spawnTied = ((command: string, args: readonly string[], options: object) =>
  spawn('setpriv', ['--pdeathsig', 'TERM', command, ...args], options)) as typeof spawn
