/*
 * Turns whatever a provider returned or threw into one of three results: text, empty or failed.
 */
import type { RecognitionResult } from '../ports/recording-services'

/** Converts a provider's text to a result. */
export function recognitionText(value: unknown): RecognitionResult {
  if (typeof value !== 'string') return recognitionFailed(new Error('Recognition response missing text'))
  // Trimming only decides emptiness; the text keeps its outer whitespace.
  return value.trim() === '' ? { kind: 'empty' } : { kind: 'text', text: value }
}

export function recognitionFailed(error: unknown): RecognitionResult {
  return { kind: 'failed', error: error instanceof Error ? error : new Error('Recognition failed') }
}
