import { replaceEqualDeep } from '@tanstack/react-query'
import {
  type AgentBlock,
  ASK_USER_INPUT,
  partsOf,
  readQuestions,
  readStreamingFile,
  readToolResult,
  type ToolBlock,
} from './agent-blocks'
import type { PendingReply } from './conversation-state'
import type { SplitMode } from './reply-cards'
import { splitFencedBlocks } from './split-fenced-blocks'

/** Bounds the memory that a runaway reply or tool argument can take. */
export const MAX_STREAMED_CHARACTERS = 1_000_000

interface ToolCall {
  readonly toolCallId: string
  readonly name: string
}

export function appendStreamDelta(reply: PendingReply, text: string): PendingReply {
  if (reply.streamingContent.length >= MAX_STREAMED_CHARACTERS) return reply
  return splitSegment({ ...reply, streamingContent: reply.streamingContent + text }, 'streaming')
}

/** Reads the text after the latest tool step again. Earlier blocks, and cards that did not change, keep their identity. */
function splitSegment(reply: PendingReply, mode: SplitMode): PendingReply {
  const { streamingContent, textSegmentStart, segmentBlockStart, pendingBlocks } = reply
  const segment = replaceEqualDeep(
    pendingBlocks.slice(segmentBlockStart),
    splitFencedBlocks(streamingContent.slice(textSegmentStart), mode),
  )
  const isImageSettled = mode === 'final' || partsOf(segment).some(({ kind }) => kind === 'action.image')
  const earlier = pendingBlocks
    .slice(0, segmentBlockStart)
    .filter(({ kind }) => kind !== 'image-generate' || !isImageSettled)
  return { ...reply, segmentBlockStart: earlier.length, pendingBlocks: [...earlier, ...segment] }
}

/** Later text forms a new block after these. */
export function startSegment(reply: PendingReply, pendingBlocks: readonly AgentBlock[]): PendingReply {
  return {
    ...reply,
    pendingBlocks,
    textSegmentStart: reply.streamingContent.length,
    segmentBlockStart: pendingBlocks.length,
  }
}

export function appendBlock(reply: PendingReply, block: AgentBlock): PendingReply {
  return startSegment(reply, [...reply.pendingBlocks, block])
}

/** A `tool` event names no call: the first step of that name without an id is taken for it. */
function findCall(blocks: readonly AgentBlock[], { toolCallId, name }: ToolCall): { index: number; block?: ToolBlock } {
  const tools = blocks.filter((block) => block.kind === 'tool')
  const block =
    tools.find((tool) => tool.toolCallId === toolCallId) ??
    tools.find((tool) => tool.toolCallId === undefined && tool.tool.name === name)
  return { index: block === undefined ? -1 : blocks.indexOf(block), block }
}

export function applyToolArgsDelta(reply: PendingReply, call: ToolCall, delta: string): PendingReply {
  const { toolCallId, name } = call
  const { index, block } = findCall(reply.pendingBlocks, call)
  const known = block?.argsDelta ?? ''
  if (known.length >= MAX_STREAMED_CHARACTERS) return reply
  const argsDelta = (known + delta).slice(0, MAX_STREAMED_CHARACTERS)
  const change = { toolCallId, argsDelta, streamingFile: readStreamingFile(name, argsDelta, 'streaming') }
  if (block === undefined) return appendBlock(reply, { kind: 'tool', tool: { name, content: '' }, ...change })
  return { ...reply, pendingBlocks: reply.pendingBlocks.with(index, { ...block, ...change }) }
}

export function applyToolArgsDone(reply: PendingReply, call: ToolCall): PendingReply {
  const { index, block } = findCall(reply.pendingBlocks, call)
  if (block === undefined) return startSegment(reply, reply.pendingBlocks)
  const streamingFile = readStreamingFile(call.name, block.argsDelta, 'done')
  return startSegment(
    reply,
    reply.pendingBlocks.with(index, { ...block, toolCallId: call.toolCallId, argsDone: true, streamingFile }),
  )
}

export function applyToolResult(reply: PendingReply, call: ToolCall, payload: unknown): PendingReply {
  const { toolCallId, name } = call
  const { index, block } = findCall(reply.pendingBlocks, call)
  const questions = name === ASK_USER_INPUT ? readQuestions(payload) : undefined
  const next: AgentBlock | undefined = questions
    ? { kind: 'ask-user-input', toolCallId, questions }
    : block && { ...block, toolCallId, result: readToolResult(name, payload) }
  if (next === undefined) return reply
  return block === undefined
    ? appendBlock(reply, next)
    : { ...reply, pendingBlocks: reply.pendingBlocks.with(index, next) }
}

/** The blocks of a reply that has ended, however it ended: nothing in them is shown as still in progress. */
export function finishBlocks(reply: PendingReply): readonly AgentBlock[] {
  return splitSegment(reply, 'final').pendingBlocks.map((block) =>
    block.kind === 'tool' && block.streamingFile?.status === 'streaming'
      ? { ...block, streamingFile: { ...block.streamingFile, status: 'error' } }
      : block,
  )
}
