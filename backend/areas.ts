import { accountArea } from './account/area'
import { agentArea } from './agent/area'
import type { BackendArea } from './area'
import { calendarArea } from './calendar/area'
import { captionsArea } from './captions/area'
import { channelsArea } from './channels/area'
import { connectorsArea } from './connectors/area'
import { contactsArea } from './contacts/area'
import { crashServiceArea } from './crash-service/area'
import { devicesArea } from './devices/area'
import { favoritesArea } from './favorites/area'
import { filesArea } from './files/area'
import { memoryArea } from './memory/area'
import { notesArea } from './notes/area'
import { speechArea } from './speech/area'
import { usageArea } from './usage/area'
import { webArea } from './web/area'

/** New accounts are seeded in this order. */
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
  channelsArea,
  connectorsArea,
  calendarArea,
  agentArea,
  favoritesArea,
  devicesArea,
  crashServiceArea,
]
