import { setTimeout as sleep } from 'node:timers/promises'
import { API_CODE } from '#shared/backend-api/codes'
import type { SpeechRule } from '#shared/backend-api/control'
import { POLISH_STATUS } from '#shared/backend-api/dictation-messages'
import type { Polish, PolishLevel } from '#shared/backend-api/sentence-polish'
import { ApiRefusal } from '../http/refusals'
import { CHINESE_OR_JAPANESE } from '../recogniser/join-texts'
import { applyVocabulary } from './apply-vocabulary'
import type { PolishRequest } from './polish-speech'

interface Job {
  readonly account: string
  state: Polish
  /** The business code returned when the status is polled. */
  code?: number
}

export interface SpeechJob {
  readonly account: string
  readonly sessionId: string
  readonly level: PolishLevel
  readonly rule: SpeechRule | undefined
  /** Null when the recogniser turned out not to work here. */
  readonly heard: Promise<string | null>
}

export interface PolishPush {
  readonly sessionId: string
  readonly status: number
  readonly polishedText?: string
}

interface SpeechJobsOptions {
  push(account: string, push: PolishPush): void
  vocabularyOf(account: string): readonly string[]
  polish(request: PolishRequest): Promise<string>
}

const KEPT_MS = 600_000

/** Ends in a script that has no spaces between words. */
const SPACELESS_END = new RegExp(
  String.raw`(?:${CHINESE_OR_JAPANESE}|[\p{scx=Thai}\p{scx=Lao}\p{scx=Khmer}\p{scx=Myanmar}])\P{L}*$`,
  'u',
)

/** The next dictation goes on behind this one. */
const withRoom = (text: string) => (text === '' || SPACELESS_END.test(text) ? text : `${text} `)

export type SpeechJobs = ReturnType<typeof createSpeechJobs>

/** Takes whose audio is complete. Their texts are kept for as long as a client may ask for them. */
export function createSpeechJobs({ push, vocabularyOf, polish }: SpeechJobsOptions) {
  const jobs = new Map<string, Job>()
  let rules: SpeechRule[] = []

  /** The test rule for the account's next take, if there is one. */
  function takeRule(account: string): SpeechRule | undefined {
    const rule = rules.find((candidate) => candidate.account === undefined || candidate.account === account)
    if (rule?.times === 1) rules = rules.filter((other) => other !== rule)
    else if (rule !== undefined && rule.times > 1) rule.times -= 1
    return rule
  }

  async function start({ account, sessionId, level, rule, heard }: SpeechJob): Promise<void> {
    const job: Job = { account, state: { sessionId, status: 'transcribing' } }
    jobs.set(sessionId, job)
    function finish(state: Polish, sign: Omit<PolishPush, 'sessionId'>): void {
      if (rule?.result !== 'push') job.state = state
      if (rule?.result === 'push-without-text') push(account, { sessionId, status: sign.status })
      else if (rule?.result !== 'poll') push(account, { sessionId, ...sign })
    }
    try {
      const text = await heard
      if (text === null) {
        job.code = API_CODE.recogniserMissing
        finish({ sessionId, status: 'failed' }, { status: POLISH_STATUS.failed })
        return
      }
      if (rule?.delayMs !== undefined) await sleep(rule.delayMs, undefined, { ref: false })
      const vocabulary = vocabularyOf(account)
      const polished = applyVocabulary(await polish({ heard: rule?.text ?? text, level, vocabulary }), vocabulary)
      const polishedText = rule?.text === undefined ? withRoom(polished) : polished
      if (polishedText === '') job.code = API_CODE.nothingRecognised
      finish({ sessionId, status: 'complete', polishedText }, { status: POLISH_STATUS.complete, polishedText })
    } catch (error) {
      console.error(error)
      finish({ sessionId, status: 'failed' }, { status: POLISH_STATUS.failed })
    } finally {
      setTimeout(() => jobs.delete(sessionId), KEPT_MS).unref()
    }
  }

  return {
    start,
    takeRule,
    addRule: (rule: SpeechRule) => rules.push({ ...rule }),
    resetRules: (account: string | undefined) => {
      rules = account === undefined ? [] : rules.filter((rule) => rule.account !== account)
    },

    stateOf(account: string, sessionId: string): Polish {
      const job = jobs.get(sessionId)
      if (job?.account !== account) throw new ApiRefusal(API_CODE.notFound, 'No such session')
      if (job.code !== undefined) throw new ApiRefusal(job.code)
      return job.state
    },
  }
}
