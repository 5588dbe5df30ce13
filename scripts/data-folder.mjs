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

/** Takes `--data FOLDER` out of the arguments. Returns that folder, or the system's place for the user's notes. */
export function takeDataFolder(args) {
  const index = args.findIndex((arg) => /^--data(=|$)/.test(arg))
  if (index === -1) return path.join(systemFolder(), NAME)
  const [option] = args.splice(index, 1)
  const folder = option === '--data' ? args.splice(index, 1)[0] : option.slice('--data='.length)
  if (!folder) stop('--data needs a folder.')
  // npm runs its scripts in the project's folder, wherever it was called.
  return path.resolve(process.env.INIT_CWD ?? '', folder)
}
