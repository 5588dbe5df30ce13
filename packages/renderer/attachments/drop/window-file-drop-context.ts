import { createContext } from 'react'
import type { NoteUploadQueue } from '../uploads/note-upload-queue'
import type { WindowDragTracker } from './window-drag-tracker'

export const WindowFileDropContext = createContext<{ tracker: WindowDragTracker; queue: NoteUploadQueue } | null>(null)
