import { homedir } from 'node:os'
import path from 'node:path'

/** Where the system keeps a user's data. */
function systemFolder() {
  if (process.platform === 'darwin') return path.join(homedir(), 'Library/Application Support')
  if (process.platform === 'win32') return process.env.APPDATA || path.join(homedir(), 'AppData/Roaming')
  const folder = process.env.XDG_DATA_HOME
  return folder && path.isAbsolute(folder) ? folder : path.join(homedir(), '.local/share')
}

/** The user's notes, unless another folder is named. */
export const ownDataFolder = () => path.join(systemFolder(), 'tessaloom-notes')

/** Where the application keeps its own files, such as the sign-in. */
export function applicationFolder() {
  const { TESSALOOM_APP_DATA: chosen, XDG_CONFIG_HOME: config } = process.env
  if (chosen) return chosen
  return process.platform === 'linux' ? config || path.join(homedir(), '.config') : systemFolder()
}
