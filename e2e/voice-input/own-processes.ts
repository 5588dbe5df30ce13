import { readdir, readFile } from 'node:fs/promises'

export interface OwnProcess {
  readonly id: number
  readonly command: string
}

/** The processes that were started with this configuration folder. */
export async function findOwnProcesses(configFolder: string): Promise<OwnProcess[]> {
  const ids = (await readdir('/proc')).filter((name) => /^\d+$/.test(name))
  const found = ids.map(async (id) => {
    const [environment, command] = await Promise.all(
      ['environ', 'cmdline'].map((name) => readFile(`/proc/${id}/${name}`, 'utf8').catch(() => '')),
    )
    return environment?.includes(`XDG_CONFIG_HOME=${configFolder}\0`)
      ? [{ id: Number(id), command: command ?? '' }]
      : []
  })
  return (await Promise.all(found)).flat()
}
