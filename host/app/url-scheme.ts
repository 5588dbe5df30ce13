import { execFile } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'

interface SchemeOwner {
  readonly name: string
  readonly instanceFolder: string
}

const quoteForShell = (argument: string) => `'${argument.replaceAll("'", `'\\''`)}'`

/** Makes this application the desktop's handler for links of a scheme, for the user alone. */
export function registerUrlScheme(scheme: string, { name, instanceFolder }: SchemeOwner): void {
  const dataFolder = process.env.XDG_DATA_HOME || path.join(homedir(), '.local/share')
  const type = `x-scheme-handler/${scheme}`
  const entryFile = `${scheme}-link.desktop`
  // xdg-open does not understand quotes in an entry, so the command with its spaces is in a script.
  const script = path.join(dataFolder, scheme, 'open-link')
  const command = [process.execPath, path.join(__dirname, 'hook.cjs'), instanceFolder].map(quoteForShell).join(' ')
  const entry = [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${name}`,
    `Exec=${script} %u`,
    `MimeType=${type};`,
    'NoDisplay=true',
  ]
  try {
    mkdirSync(path.dirname(script), { recursive: true })
    writeFileSync(script, `#!/bin/sh\nexec ${command} "$1"\n`, { mode: 0o755 })
    mkdirSync(path.join(dataFolder, 'applications'), { recursive: true })
    writeFileSync(path.join(dataFolder, 'applications', entryFile), `${entry.join('\n')}\n`)
    // Without xdg-utils the user goes back to the application by hand.
    execFile('xdg-mime', ['default', entryFile, type], () => {})
  } catch (error) {
    console.error(`host: links of ${scheme} are not registered: ${error}`)
  }
}
