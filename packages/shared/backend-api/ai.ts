import { z } from 'zod'
import { defineCall } from './call'
import { lenientList, lenientNumber, lenientText } from './lenient'

/** "createNote" returns `title`, `summary`, `content` and `tags`; "ime_rewrite_chat" returns `context`. */
export const completeText = defineCall({
  method: 'POST',
  path: '/ai/completions',
  body: z.strictObject({
    action: z.enum(['createNote', 'ime_rewrite_chat']),
    content: z.string(),
    language: z.string().optional(),
  }),
  reply: z
    .object({
      title: lenientText,
      summary: lenientText,
      content: lenientText,
      tags: lenientList(z.string()),
      context: lenientText,
    })
    .nullish(),
})

export const AUDIO_TASK_STATUS = {
  failedOrAbsent: 0,
  complete: 1,
  submitted: 2,
  transcribing: 3,
  organizing: 4,
} as const

const audioTaskSchema = z.object({
  status: z.number(),
  /** `API_CODE.nothingRecognised` when the audio holds no speech. */
  errorCode: lenientNumber,
  /** Epoch milliseconds. */
  startTime: lenientNumber,
})
export type AudioTask = z.infer<typeof audioTaskSchema>

const audioSource = { noteId: z.string(), sourceId: z.string(), sourceType: z.enum(['memo', 'link']) }

/** Refused with `API_CODE.audioProcessing` while a task for this audio is running. */
export const processAudio = defineCall({
  method: 'POST',
  path: '/ai/audio/process',
  body: z.strictObject({ ...audioSource, language: z.string().optional() }),
  reply: audioTaskSchema.nullish(),
})

/** Null when the backend knows no task. */
export const getAudioProcessStatus = defineCall({
  method: 'POST',
  path: '/ai/audio/processStatus',
  body: z.strictObject(audioSource),
  reply: audioTaskSchema.nullish(),
})
