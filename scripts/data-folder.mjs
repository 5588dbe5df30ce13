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

/** A file that belongs to the desktop of this process, or null where there is none. */
export function desktopFile(name) {
  const { DISPLAY: display = '', XDG_RUNTIME_DIR: sessionFolder } = process.env
  if (process.platform === 'linux' && display === '') return null
  // ":0.1" is another screen of ":0".
  const desktop = path.basename(display).replace(/\.\d+$/, '')
  return path.join(sessionFolder || systemFolder(), `${name}${desktop}`)
}

/** Where the application keeps its own files, such as the sign-in. */
export function applicationFolder() {
  const { TESSALOOM_APP_DATA: chosen, XDG_CONFIG_HOME: config } = process.env
  if (chosen) return chosen
  return process.platform === 'linux' ? config || path.join(homedir(), '.config') : systemFolder()
}
