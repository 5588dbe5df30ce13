import { readFileSync, watch } from 'node:fs'
import path from 'node:path'
import { z } from 'zod'

const permission = z.enum(['granted', 'denied', 'undetermined']).default('granted')
const privacySchema = z.object({
  microphone: permission,
  camera: permission,
  accessibility: permission,
  inputMonitoring: permission,
  bluetooth: permission,
  systemAudio: permission,
})

/** Which privacy permissions the user has given, as the system's settings would tell. */
export type Privacy = z.infer<typeof privacySchema>

const ALL_GRANTED = privacySchema.parse({})

function tryRead(file: string): Privacy | null {
  try {
    return privacySchema.parse(JSON.parse(readFileSync(file, 'utf8')))
  } catch {
    return null
  }
}

/** Reads the file that stands for the system's privacy settings. Without one everything is granted. */
export function readPrivacy(file = process.env.HOST_PRIVACY_FILE): Privacy {
  return (file && tryRead(file)) || ALL_GRANTED
}

/** Tells of each change of the file, also when it is replaced by another. */
export function followPrivacy(listener: (privacy: Privacy) => void, file = process.env.HOST_PRIVACY_FILE): () => void {
  if (!file) return () => {}
  const watcher = watch(path.dirname(file), (_, name) => {
    if (name !== path.basename(file)) return
    // Half written: the next change brings the whole of it.
    const privacy = tryRead(file)
    if (privacy) listener(privacy)
  })
  return () => watcher.close()
}
