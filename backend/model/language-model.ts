import { findModelServer, listModels, type ModelChoice, readOllamaWindow } from './model-choice'
import { ModelFailure } from './model-failure'
import { type ModelMessage, type ModelServer, streamCompletion } from './stream-completion'
import type { ModelPiece } from './thinking-splitter'

export interface LanguageModel {
  /**
   * Writes an answer, piece by piece. `compose` makes the messages, in at most so many tokens (see count-tokens.ts); it is
   * called again when the model turns out to read less. Rejects with a `ModelFailure`, or when the signal fires.
   */
  write(compose: (maxTokens: number) => readonly ModelMessage[], signal: AbortSignal): AsyncGenerator<ModelPiece>
  /** Some servers end one answer for the next. So what nobody waits for should not begin now. */
  isWriting(): boolean
  /** Whether there was one when last looked for. If not, this looks again. */
  isFound(): boolean
  /** In a few words, where answers come from. */
  describe(): Promise<string>
}

const WINDOW_TOKENS = 32_768
const SMALLEST_WINDOW_TOKENS = 1024
/** The rest is for the answer. */
const QUESTION_SHARE = 0.7

export function createLanguageModel(choice: ModelChoice | null, ollamaUrl?: string): LanguageModel {
  const isOllama = !choice?.url
  let known: ModelServer | null = null
  let isFound = false
  let windowTokens = WINDOW_TOKENS
  let answers = 0

  /** Asked again until there is one: the user may start it at any time. */
  async function requireServer(): Promise<ModelServer> {
    isFound = false
    if (choice !== null) {
      known ??= await findModelServer(choice, ollamaUrl).catch((error) => {
        throw isOllama ? new ModelFailure('missing') : error
      })
    }
    if (known === null) throw new ModelFailure('missing')
    isFound = true
    return known
  }

  async function* write(...[compose, signal]: Parameters<LanguageModel['write']>): AsyncGenerator<ModelPiece> {
    const server = await requireServer()
    const ollamaWindow = await readOllamaWindow(server)
    let triedTokens = Math.min(windowTokens, ollamaWindow ?? windowTokens)
    for (;;) {
      answers += 1
      try {
        yield* streamCompletion({ server, messages: compose(Math.floor(triedTokens * QUESTION_SHARE)), signal })
        // Only now: a text that cannot be made shorter says nothing about the model.
        windowTokens = Math.min(windowTokens, triedTokens)
        return
      } catch (error) {
        if (!(error instanceof ModelFailure)) throw error
        const isTooLong = error.problem === 'too long' && triedTokens > SMALLEST_WINDOW_TOKENS
        if (!isTooLong) throw forget(error)
        triedTokens /= 2
      } finally {
        answers -= 1
      }
    }
  }

  /** Another model may have been installed in place of the one that was found. */
  function forget(error: ModelFailure): ModelFailure {
    known = null
    console.error(error.message)
    return isOllama && error.problem === 'unreachable' ? new ModelFailure('missing') : error
  }

  async function describe(): Promise<string> {
    if (choice === null) {
      return 'No language model is used (TESSALOOM_MODEL_URL=none), so nothing is answered, summarised or translated.'
    }
    try {
      const server = await requireServer()
      const { url, model } = server
      // A model that was named has not been looked for. Not every server lists its models, and some take any name.
      const names = await listModels(server).catch((error): string[] => {
        if (!(error instanceof ModelFailure) || error.problem === 'unreachable') throw error
        return []
      })
      const isListed = names.length === 0 || names.includes(model) || names.includes(`${model}:latest`)
      const doubt = isListed ? '' : ' That server does not list this model: if answers fail, check TESSALOOM_MODEL.'
      return `Answers come from ${model.replace(/^.*[\\/]/, '')} at ${new URL(url).host}.${doubt}`
    } catch (error) {
      if (isOllama) {
        return 'There is no language model, so nothing is answered, summarised or translated. Start Ollama with one, or see "Use your own model" in README.md.'
      }
      return `No answers yet. ${(error as Error).message}. Check TESSALOOM_MODEL_URL and TESSALOOM_MODEL.`
    }
  }

  return {
    write,
    isWriting: () => answers > 0,
    isFound() {
      if (!isFound) requireServer().catch(() => {})
      return isFound
    },
    describe,
  }
}
