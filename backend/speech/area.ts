import { parseVoiceVocabulary, VOICE_VOCABULARY_KEY } from '#shared/account/voice-vocabulary'
import { POLISH_STATUS } from '#shared/backend-api/dictation-messages'
import type { BackendArea } from '../area'
import { createDictations } from '../socket/dictations'
import { recordUse } from '../usage/record-use'
import { addPolishCalls } from './polish-calls'
import { createSpeechJobs } from './speech-jobs'

export const speechArea: BackendArea = {
  start({ routes, store, sockets, rules, log, startRecognition }) {
    const jobs = createSpeechJobs({
      vocabularyOf: (account) => parseVoiceVocabulary(store.open(account).data.settings[VOICE_VOCABULARY_KEY]),
      push: (account, polish) => {
        dictations.sendPolish(polish)
        sockets.sendPolish(account, polish)
        if (polish.status === POLISH_STATUS.complete)
          recordUse(store.open(account), { feature: 'dictation', amount: 1 })
      },
    })
    const dictations = createDictations({ jobs, startRecognition, rules, log })
    addPolishCalls(routes, { jobs, startRecognition })
    sockets.setConversation('dictation', dictations.converse)
    return { commands: { speech: (rule) => void jobs.addRule(rule) }, reset: jobs.resetRules }
  },
}
