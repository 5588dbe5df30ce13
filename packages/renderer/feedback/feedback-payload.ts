/*
 * Turns the frozen state of a page and the user's answer into a report: tags, a message, and a
 * manifest with companion files. Page state and time arrive through the input rather than being
 * read here. Text is scrubbed before it is cut, so the scrubber sees whole values and the budgets
 * apply to what is really sent. Companion files are built before the manifest, which records their
 * lengths and hashes. Faults are merged once, and that list serves both the manifest and the
 * search for an associated event.
 */
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { parseEventId } from '#shared/diagnostic-feedback/event-id'
import { scrubAttachments } from '#shared/diagnostic-feedback/feedback-scrub-processor'
import {
  ASSOCIATED_FAULT_WINDOW_MS,
  type FeedbackIssueTag,
  type FeedbackTrigger,
  MANIFEST_MAX_BYTES,
  MAX_SANITIZED_MESSAGE_BYTES,
  PROBES_MAX_BYTES,
  parseIssueTag,
  resolveFeedbackScene,
} from '#shared/diagnostic-feedback/feedback-terms'
import type { RedactionHints } from '#shared/diagnostic-feedback/identity-hints'
import { sliceReverseLogLinesUtf8 } from '#shared/diagnostic-feedback/log-tail'
import type { RecentFaultEntry } from '#shared/diagnostic-feedback/recent-fault-ring'
import { scrubString } from '#shared/diagnostic-feedback/scrub-string'
import type { JsonTree } from '#shared/diagnostic-feedback/snapshot-tree'
import { sliceUtf8Prefix, utf8ByteLength } from '#shared/diagnostic-feedback/utf8-text'

export interface PayloadFile {
  readonly filename: string
  readonly contentType: 'application/json' | 'text/plain'
  readonly data: string
  /**
   * Counts UTF-8 bytes of the scrubbed data, not characters. The file budgets are compared with
   * this number.
   */
  readonly byteLength: number
  readonly sha256: string
}

export interface DiagnosticPayload {
  readonly frozenAtIso: string
  readonly tags: Readonly<Record<string, string>>
  readonly sanitizedMessage: string
  /** The manifest comes first and lists the others. */
  readonly files: readonly PayloadFile[]
  /** The crash report that this one is about. */
  readonly associatedEventId?: string
}

/** Everything a report is made of, as it was when the user opened the form. */
export interface PayloadInput {
  readonly frozenAtMs: number
  readonly trigger: FeedbackTrigger
  readonly selectedTag: FeedbackIssueTag | null
  readonly note: string
  readonly probes: Readonly<Record<string, JsonTree>>
  readonly rendererFaults: readonly RecentFaultEntry[]
  readonly mainFaults: readonly RecentFaultEntry[]
  readonly desktopMainLog: string | null
  readonly runtimeMeta: Readonly<Record<string, string | undefined>>
  readonly identityHints?: RedactionHints | undefined
}

export interface PayloadVariant {
  readonly runtime: JsonTree
  /** Stands for a note that the user left empty. */
  readonly defaultMessage: string
  /**
   * Marks the report as a fallback in both the manifest and the tags.
   */
  readonly isFallback: boolean
}

export function resolveIssueTag({ selectedTag, trigger }: PayloadInput): FeedbackIssueTag {
  // A default tag that does not parse counts as absent, so a bad trigger ends in 'other'.
  return selectedTag ?? parseIssueTag(trigger.defaultTag) ?? 'other'
}

/** Scrubs a text and cuts it to a budget. */
export function cleanText(text: string, maxBytes: number, hints?: RedactionHints): string {
  // The second trim removes whitespace that the cut may leave at the end. Callers treat an empty
  // result as a missing text and put their own default in its place or omit the field.
  return sliceUtf8Prefix(scrubString(text.trim(), hints), maxBytes).trim()
}

function createFile(
  filename: string,
  contentType: PayloadFile['contentType'],
  text: string,
  hints?: RedactionHints,
): PayloadFile {
  // The sender's own scrubber goes over the files once more. Done here, it changes nothing then, and the sums hold.
  const attachment = { filename, contentType, data: text }
  // The scrubber rewrites the attachment in place, so the data has to be read back from the object
  // afterwards. Length and hash of the text passed in could describe other bytes than those sent.
  scrubAttachments([attachment], hints)
  const { data } = attachment
  const bytes = utf8ToBytes(data)
  return { filename, contentType, data, byteLength: bytes.length, sha256: bytesToHex(sha256(bytes)) }
}

/** Leaves out the largest values until the rest fits. */
function createProbesFile({ probes, identityHints }: PayloadInput): PayloadFile {
  const values = new Map(Object.entries(probes))
  // These sizes are measured before scrubbing and only set the order of removal and the number in
  // the placeholder. Whether the file fits is judged on the rebuilt, scrubbed file.
  const sizes = Array.from(values, ([id, value]) => ({ id, byteLength: utf8ByteLength(JSON.stringify(value)) }))
  const build = () =>
    createFile('probes.json', 'application/json', JSON.stringify(Object.fromEntries(values)), identityHints)
  let file = build()
  for (const { id, byteLength } of sizes.sort((a, b) => b.byteLength - a.byteLength)) {
    if (file.byteLength <= PROBES_MAX_BYTES) break
    // The id stays with a placeholder, so a reader can tell a value that was too large from a
    // probe that never ran. With values of 500, 300 and 20 bytes, the 500 goes first, and the
    // other two stay if the rebuilt file fits.
    values.set(id, { __probeStatus: 'too-large', byteLength })
    file = build()
  }
  return file
}

function createLogFile({ desktopMainLog, identityHints }: PayloadInput): PayloadFile | null {
  // Null means there is no log and gives no file, while an empty log still gives one.
  if (desktopMainLog === null) return null
  const scrubbed = scrubString(desktopMainLog, identityHints)
  return createFile('desktop-main.log', 'text/plain', sliceReverseLogLinesUtf8(scrubbed.split('\n')), identityHints)
}

/** The faults of page and core, newest first, since the oldest are dropped when there is no room. */
function mergeFaults({ rendererFaults, mainFaults, identityHints }: PayloadInput): RecentFaultEntry[] {
  const clean = (text: string, maxBytes: number) => cleanText(text, maxBytes, identityHints)
  const byEventId = new Map<string, RecentFaultEntry>()
  // Renderer faults come last, so when both processes report the same event id, the renderer's
  // entry replaces the one from main.
  for (const { scope, traceId, ...fault } of [...mainFaults, ...rendererFaults]) {
    const eventId = parseEventId(fault.eventId)
    // A fault without a usable id can be neither linked nor matched with its duplicate, and a time
    // that is not finite would make toISOString throw.
    if (eventId === null || !Number.isFinite(fault.atMs)) continue
    const cleanScope = clean(scope ?? '', 120)
    const cleanTraceId = clean(traceId ?? '', 64)
    byEventId.set(eventId, {
      atMs: fault.atMs,
      atIso: new Date(fault.atMs).toISOString(),
      process: fault.process,
      category: clean(fault.category, 64),
      level: fault.level,
      eventId,
      errorName: clean(fault.errorName, 120) || 'Error',
      ...(cleanScope !== '' && { scope: cleanScope }),
      ...(cleanTraceId !== '' && { traceId: cleanTraceId }),
    })
  }
  // Two callers rely on this order: findAssociatedEventId takes the first match as the latest, and
  // createManifest drops entries from the end.
  return [...byEventId.values()].sort((a, b) => b.atMs - a.atMs)
}

/** The fault that the user was shown, or else the last error shortly before the report. */
function findAssociatedEventId(
  { trigger, frozenAtMs }: PayloadInput,
  faults: readonly RecentFaultEntry[],
): string | undefined {
  // The window includes the moment of the report but not its far edge. With a window of 1000 and a
  // report at 5000, an error at 5000 or 4001 matches and one at 4000 does not.
  const recent = faults.find(
    ({ atMs, level }) => level === 'error' && atMs <= frozenAtMs && atMs > frozenAtMs - ASSOCIATED_FAULT_WINDOW_MS,
  )
  // The fault from the trigger wins even when it is not in the merged list. If its id does not
  // parse, the recent error is used instead.
  return parseEventId(trigger.fault?.eventId) ?? recent?.eventId
}

function describeTrigger(input: PayloadInput, entryPoint: string) {
  const { trigger, identityHints } = input
  const { subjectId, fault } = trigger
  const eventId = parseEventId(fault?.eventId)
  const defaultTag = parseIssueTag(trigger.defaultTag)
  // Optional parts are left out as keys instead of being written as null. The attempt is checked
  // because JSON would turn NaN into null, and the fault appears only if its event id parses.
  return {
    scene: resolveFeedbackScene(trigger.scene),
    entryPoint,
    selectedTag: resolveIssueTag(input),
    ...(defaultTag !== null && { defaultTag }),
    ...(subjectId !== undefined && { subjectId: cleanText(subjectId, 128, identityHints) }),
    ...(fault !== undefined &&
      eventId !== null && {
        fault: {
          traceId: cleanText(fault.traceId, 64, identityHints),
          eventId,
          ...(Number.isFinite(fault.attempt) && { attempt: fault.attempt }),
        },
      }),
  }
}

function createManifest(
  fields: Record<string, unknown>,
  faults: readonly RecentFaultEntry[],
  companions: readonly PayloadFile[],
  hints?: RedactionHints,
): PayloadFile {
  // Describes each companion by name, type, length and hash, without repeating its contents.
  const files = companions.map(({ data: _, ...description }) => description)
  // The size is known only after scrubbing, so each round rebuilds the file with one fault fewer,
  // the oldest going first. With 10 faults and room for 7, it returns at kept = 7 and reports 3
  // dropped. At kept = 0 it returns whatever the size, which also ends the loop for an empty list.
  for (let kept = faults.length; ; kept -= 1) {
    const dropped = faults.length - kept
    const manifest = {
      ...fields,
      recentReportedEvents: faults.slice(0, kept),
      files,
      ...(dropped > 0 && { droppedRecentEventsCount: dropped }),
    }
    const file = createFile('manifest.json', 'application/json', JSON.stringify(manifest), hints)
    if (file.byteLength <= MANIFEST_MAX_BYTES || kept === 0) return file
  }
}

/** Builds the report: the user's words, what they are about, and the files, all scrubbed and within their budgets. */
export function buildDiagnosticPayload(input: PayloadInput, variant: PayloadVariant): DiagnosticPayload {
  const { trigger, identityHints } = input
  // A time that is not finite would make toISOString throw, so it becomes 0 and the report is
  // dated 1970-01-01T00:00:00.000Z. The search for a recent error still uses the raw value, which
  // then matches nothing.
  const frozenAtMs = Number.isFinite(input.frozenAtMs) ? input.frozenAtMs : 0
  const frozenAtIso = new Date(frozenAtMs).toISOString()
  // Cleaned once here, so that the tag and the manifest carry the same entry point.
  const entryPoint = cleanText(trigger.entryPoint, 64, identityHints) || 'unknown'
  const faults = mergeFaults(input)
  const associatedEventId = findAssociatedEventId(input, faults)
  const companions = [createProbesFile(input), createLogFile(input)].filter((file) => file !== null)
  const fields = {
    schemaVersion: 1,
    ...(variant.isFallback && { compilerFallback: true }),
    frozenAtIso,
    frozenAtMs,
    runtime: variant.runtime,
    trigger: describeTrigger(input, entryPoint),
    associatedEventId: associatedEventId ?? null,
  }
  return {
    frozenAtIso,
    tags: {
      feedback_scene: resolveFeedbackScene(trigger.scene),
      feedback_tag: resolveIssueTag(input),
      feedback_entry: entryPoint,
      has_associated_error: String(associatedEventId !== undefined),
      ...(variant.isFallback && { compiler_fallback: 'true' }),
    },
    sanitizedMessage: cleanText(input.note, MAX_SANITIZED_MESSAGE_BYTES, identityHints) || variant.defaultMessage,
    files: [createManifest(fields, faults, companions, identityHints), ...companions],
    ...(associatedEventId !== undefined && { associatedEventId }),
  }
}
