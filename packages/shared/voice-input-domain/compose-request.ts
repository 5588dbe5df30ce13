export const VOICE_INPUT_COMPOSE_TOOL_STAGES = ['notes', 'todos', 'chats', 'web', 'generic'] as const
export type VoiceInputComposeToolStage = (typeof VOICE_INPUT_COMPOSE_TOOL_STAGES)[number]

export const VOICE_INPUT_COMPOSE_ERROR_CATEGORIES = ['network', 'auth', 'selection_too_long', 'unavailable'] as const
export type VoiceInputComposeErrorCategory = (typeof VOICE_INPUT_COMPOSE_ERROR_CATEGORIES)[number]

export const COMPOSE_RESULT_TYPES = ['answer', 'no_instruction', 'not_found', 'unsupported'] as const
export type ComposeResultType = (typeof COMPOSE_RESULT_TYPES)[number]

/** Only an answer meant for "paste" may be typed; "card" shows it. */
export const COMPOSE_APPLY_TARGETS = ['paste', 'card'] as const
export type ComposeApplyTarget = (typeof COMPOSE_APPLY_TARGETS)[number]

/** Both limits count UTF-16 units; the instruction is trimmed first. */
export const MAX_COMPOSE_INSTRUCTION_LENGTH = 4000
export const COMPOSE_MAX_SELECTED_TEXT_LENGTH = 10000
