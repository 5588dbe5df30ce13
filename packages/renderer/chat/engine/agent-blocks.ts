import { z } from 'zod'
import type { Source } from '#renderer/data/agent/agent-stream-events'
import { readJson } from '#renderer/data/notes/model/stored-json'
import { questionsSchema } from '#shared/backend-api/agent-chat'
import { lenient, lenientText } from '#shared/backend-api/lenient'
import { type CardPart, type LegacyCardPart, readPartialJson, type TodoPart } from './reply-cards'

export type AssistantPart = { readonly kind: 'text'; readonly markdown: string } | CardPart | TodoPart | LegacyCardPart

export type AskUserQuestion = z.infer<typeof questionsSchema>['questions'][number]

export interface StreamingFile {
  readonly filename: string
  readonly content: string
  readonly status: 'streaming' | 'done' | 'error'
}

/** A file that holds the text of a tool's result. */
export interface ToolResultReference {
  readonly fileId: string
  readonly filename: string
}

export interface ToolBlock {
  readonly kind: 'tool'
  /** Unknown until the tool's arguments or result arrive. */
  readonly toolCallId?: string
  readonly tool: { readonly name: string; readonly content: string; readonly icon?: string }
  readonly argsDelta?: string
  readonly argsDone?: true
  readonly sources?: readonly Source[]
  readonly streamingFile?: StreamingFile
  readonly result?: ToolResultReference
}

export interface TextBlock {
  readonly kind: 'text'
  /** Markdown and the cards between it. */
  readonly parts: readonly AssistantPart[]
}

export type TimelineBlock =
  | ToolBlock
  | { readonly kind: 'tool-summary'; readonly content: string }
  | { readonly kind: 'orphan-sources'; readonly sources: readonly Source[] }

interface QuestionnaireBlock {
  readonly kind: 'ask-user-input'
  readonly toolCallId: string
  readonly questions: readonly AskUserQuestion[]
}

export type AgentBlock = TextBlock | TimelineBlock | QuestionnaireBlock | { readonly kind: 'image-generate' }

export const ASK_USER_INPUT = 'ask_user_input'
const FILE_WRITING_TOOLS = ['write_file', 'create_file']

const fileFieldsSchema = lenient(z.object({ fileId: lenientText, filename: lenientText, content: lenientText }))

export function readQuestions(payload: unknown): AskUserQuestion[] | undefined {
  const questions = questionsSchema.safeParse(readJson(payload)).data?.questions
  return questions?.length ? questions : undefined
}

export function readToolResult(name: string, payload: unknown): ToolResultReference | undefined {
  const { fileId, filename = `${name}.txt` } = fileFieldsSchema.parse(readJson(payload)) ?? {}
  return fileId ? { fileId, filename } : undefined
}

/** `args` may be a JSON text that is not complete yet. */
export function readStreamingFile(
  name: string,
  args: unknown,
  status: StreamingFile['status'],
): StreamingFile | undefined {
  if (!FILE_WRITING_TOOLS.includes(name) || args === undefined) return undefined
  const { filename = '', content = '' } =
    fileFieldsSchema.parse(typeof args === 'string' ? readPartialJson(args) : args) ?? {}
  return { filename, content, status }
}

/** Returns `known` itself when nothing is new. */
export function mergeSources(known: readonly Source[] = [], added: readonly Source[] = []): readonly Source[] {
  const fresh = added.filter(
    (source) => !known.some(({ uuid, index }) => uuid === source.uuid && index === source.index),
  )
  return fresh.length === 0 ? known : [...known, ...fresh]
}

/** Sources belong to the last tool step, unless text has been written since. */
export function bindSourcesToBlocks(blocks: readonly AgentBlock[], sources: readonly Source[]): readonly AgentBlock[] {
  if (sources.length === 0) return blocks
  const index = blocks.findLastIndex(({ kind }) => kind === 'tool' || kind === 'text')
  const block = blocks[index]
  if (block?.kind !== 'tool') return [...blocks, { kind: 'orphan-sources', sources }]
  const merged = mergeSources(block.sources, sources)
  return merged === block.sources ? blocks : blocks.with(index, { ...block, sources: merged })
}

export function hasVisibleContent(part: AssistantPart): boolean {
  switch (part.kind) {
    case 'text':
      return part.markdown.trim() !== ''
    case 'action.note':
    case 'action.chat':
    case 'action.web':
      return `${part.title}${part.body ?? ''}`.trim() !== ''
    case 'action.schedule':
      return part.title.trim() !== ''
    case 'action.file':
      return part.filename.trim() !== ''
    case 'action.image':
      return part.images.length > 0
    default:
      return true
  }
}

export function partsOf(blocks: readonly AgentBlock[]): AssistantPart[] {
  return blocks.flatMap((block) => (block.kind === 'text' ? block.parts : []))
}

/** The reply's prose without its cards, for copying. */
export function proseOf(blocks: readonly AgentBlock[]): string {
  return partsOf(blocks)
    .flatMap((part) => (part.kind === 'text' ? part.markdown.trim() : []))
    .join('\n\n')
}
