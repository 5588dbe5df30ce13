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

/** The privacy permissions that the user has granted, as the system settings would report them. */
export type Privacy = z.infer<typeof privacySchema>

const ALL_GRANTED = privacySchema.parse({})

function tryRead(file: string): Privacy | null {
  try {
    return privacySchema.parse(JSON.parse(readFileSync(file, 'utf8')))
  } catch {
    return null
  }
}

/** Reads the file that stands in for the system's privacy settings. Without it, everything is granted. */
export function readPrivacy(file = process.env.HOST_PRIVACY_FILE): Privacy {
  return (file && tryRead(file)) || ALL_GRANTED
}

/** Reports each change of the file, including its replacement. */
export function followPrivacy(listener: (privacy: Privacy) => void, file = process.env.HOST_PRIVACY_FILE): () => void {
  if (!file) return () => {}
  const watcher = watch(path.dirname(file), (_, name) => {
    if (name !== path.basename(file)) return
    // Partly written: the next change event brings the complete file.
    const privacy = tryRead(file)
    if (privacy) listener(privacy)
  })
  return () => watcher.close()
}
