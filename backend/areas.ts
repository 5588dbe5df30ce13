import { accountArea } from './account/area'
import { agentArea } from './agent/area'
import type { BackendArea } from './area'
import { calendarArea } from './calendar/area'
import { captionsArea } from './captions/area'
import { contactsArea } from './contacts/area'
import { devicesArea } from './devices/area'
import { favoritesArea } from './favorites/area'
import { filesArea } from './files/area'
import { memoryArea } from './memory/area'
import { notesArea } from './notes/area'
import { speechArea } from './speech/area'
import { usageArea } from './usage/area'
import { webArea } from './web/area'

export const AREAS: readonly BackendArea[] = [
  webArea,
  accountArea,
  filesArea,
  speechArea,
  captionsArea,
  notesArea,
  contactsArea,
  usageArea,
  memoryArea,
  calendarArea,
  agentArea,
  favoritesArea,
  devicesArea,
]
