import { homedir } from 'node:os'
import path from 'node:path'
import { stop } from './project.mjs'

const NAME = 'tessaloom-notes'

/** Where the system keeps a user's data. */
function systemFolder() {
  if (process.platform === 'darwin') return path.join(homedir(), 'Library/Application Support')
  if (process.platform === 'win32') return process.env.APPDATA || path.join(homedir(), 'AppData/Roaming')
  const folder = process.env.XDG_DATA_HOME
  return folder && path.isAbsolute(folder) ? folder : path.join(homedir(), '.local/share')
}

/** Takes an option and its path, such as `--data FOLDER`, out of the arguments. */
export function takePath(args, name) {
  const index = args.findIndex((arg) => arg === name || arg.startsWith(`${name}=`))
  if (index === -1) return null
  const [option] = args.splice(index, 1)
  const value = option === name ? args.splice(index, 1)[0] : option.slice(name.length + 1)
  if (!value) stop(`${name} needs a path.`)
  // npm runs its scripts in the project's folder, wherever it was called.
  return path.resolve(process.env.INIT_CWD ?? '', value)
}

/** Returns the folder that `--data` names, or the system's place for the user's notes. */
export function takeDataFolder(args) {
  return takePath(args, '--data') ?? path.join(systemFolder(), NAME)
}
