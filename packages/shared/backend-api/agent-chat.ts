import { z } from 'zod'
import { defineCall, defineStreamCall, noData } from './call'

export const chatFileSchema = z.strictObject({
  id: z.string(),
  filename: z.string(),
  mime_type: z.string(),
  file_size: z.number(),
  cos_url: z.string(),
})

export const sourceSchema = z.object({
  uuid: z.string(),
  index: z.number(),
  sourceType: z.enum(['web', 'note', 'chat']),
  title: z.string(),
  snippet: z.string().optional(),
  url: z.string().optional(),
  favicon: z.string().optional(),
  noteId: z.string().optional(),
  sessionId: z.string().optional(),
  time: z.string().optional(),
  tags: z.array(z.string()).optional(),
})

/** The payload of the tool `ask_user_input`; the answers come back as the next query. */
export const questionsSchema = z.object({
  questions: z.array(
    z.object({
      question: z.string(),
      options: z.array(z.string()),
      multiple: z.boolean(),
      customText: z.boolean(),
    }),
  ),
})

const usageSchema = z.object({ cost: z.number() })

/** The events of one turn. `done`, `aborted`, `error` and `stream_end` are the last of their stream. */
export const agentEvents = {
  /** The run is accepted; `message_id` is the accepted user message. */
  session: z.object({ session_id: z.string(), message_id: z.string() }),
  title: z.object({ title: z.string() }),
  thinking: z.object({ text: z.string(), seq: z.number() }),
  compaction_start: z.object({ session_id: z.string(), tokens_before: z.number() }),
  compaction_done: z.object({
    session_id: z.string(),
    compacted: z.boolean(),
    tokens_before: z.number(),
    tokens_after: z.number(),
    message_count: z.number(),
    duration_ms: z.number(),
  }),
  tool: z.object({ name: z.string(), content: z.string(), icon: z.string().nullish() }),
  tool_args_delta: z.object({ tool_call_id: z.string(), name: z.string(), delta: z.string() }),
  tool_args_done: z.object({ tool_call_id: z.string(), name: z.string() }),
  tool_result: z.object({ tool_call_id: z.string(), name: z.string(), payload: z.unknown().optional() }),
  /** Belong to the last tool step. */
  sources: z.array(sourceSchema),
  tool_summary: z.object({ text: z.string() }),
  delta: z.object({ text: z.string() }),
  /** Drops the text so far. Chat pages learn it from the stored answer. */
  reset: z.object({}),
  usage: z.object({ id: z.string(), created: z.number(), model: z.string(), data: usageSchema }),
  heartbeat: z.object({}),
  /** What follows on a resumed stream is live. */
  replay_done: z.object({}),
  done: z.object({
    session_id: z.string(),
    message_id: z.string(),
    run_id: z.string(),
    reply: z.string(),
    usage: usageSchema,
    timing: z.object({ first_output_ms: z.number(), full_response_ms: z.number() }),
    awaiting_user_input: z.boolean().optional(),
  }),
  aborted: z.object({ reason: z.string(), run_id: z.string().optional() }),
  error: z.object({
    message: z.string(),
    code: z.string().optional(),
    error_code: z.number().optional(),
    run_id: z.string().optional(),
  }),
  /** Answers a resume when no run is active. */
  stream_end: z.object({}),
}
export type AgentEventName = keyof typeof agentEvents

const messageContext = {
  attachments: z.array(chatFileSchema).optional(),
  note_ids: z.array(z.string()).optional(),
  topic_ids: z.array(z.string()).optional(),
}

export const streamAgentChat = defineStreamCall({
  method: 'POST',
  path: '/agent/chat/stream',
  body: z.strictObject({
    message_id: z.string(),
    query: z.string(),
    query_id: z.string().optional(),
    type: z.literal('agent'),
    channel: z.literal('app'),
    timezone: z.string().optional(),
    /** Local time of sending, as "YYYY-MM-DD HH:mm:ss". */
    time: z.string(),
    session_id: z.string().optional(),
    note_id: z.string().optional(),
    tier: z.enum(['lite', 'pro', 'max']).optional(),
    memory: z.boolean().optional(),
    web_search: z.boolean().optional(),
    skills: z.array(z.string()).optional(),
    entry: z.literal('ring').optional(),
    ...messageContext,
  }),
  events: agentEvents,
})

/** Replaces a user message and all that follows it. */
export const editAgentMessage = defineStreamCall({
  method: 'POST',
  path: '/agent/chat/edit',
  body: z.strictObject({ session_id: z.string(), message_id: z.string(), query: z.string(), ...messageContext }),
  events: agentEvents,
})

/** Answers a user message once more. */
export const retryAgentMessage = defineStreamCall({
  method: 'POST',
  path: '/agent/chat/retry',
  body: z.strictObject({ session_id: z.string(), message_id: z.string() }),
  events: agentEvents,
})

/** Replays the active run with the event ids it had, then goes on live. */
export const resumeAgentChat = defineStreamCall({
  method: 'GET',
  path: '/agent/chat/resume',
  query: z.strictObject({ session_id: z.string() }),
  events: agentEvents,
})

/** By the user message that is being answered. HTTP 404 when no run answers it. */
export const cancelAgentChat = defineCall({
  method: 'POST',
  path: '/agent/chat/cancel',
  body: z.strictObject({ message_id: z.string() }),
  reply: noData,
})
