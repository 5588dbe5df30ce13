import { useEffect, useState } from 'react'
import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { appEnv } from '#renderer/foundation/env/app-env'
import { isMainlandEdition } from '#renderer/foundation/http/default-api-headers'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { authRepo } from './auth-repo'

const CHOICE_KEY = 'tessaloom.region'
// After this time without a reply about the region, the user is let in.
const GUARD_MS = 1500

export type RegionStatus = 'checking' | 'allowed' | 'confirmation'

export interface RegionGate {
  readonly status: RegionStatus
  readonly continueInternational: () => void
  readonly goDomestic: () => void
}

type ChangeStatus = (change: (current: RegionStatus) => RegionStatus) => void

/** Asks users in mainland China once which of the two services is theirs; everybody else passes unasked. */
export function useRegionGate(): RegionGate {
  const [status, setStatus] = useState<RegionStatus>(() => (isGateNeeded() ? 'checking' : 'allowed'))

  useEffect(() => (isGateNeeded() ? checkRegion(authRepo.getClientRegion, setStatus) : undefined), [])

  return {
    status,
    continueInternational() {
      writeLocalPreference(CHOICE_KEY, 'international')
      setStatus('allowed')
    },
    goDomestic() {
      if (appEnv.mainlandUrl !== undefined) openWebLink(appEnv.mainlandUrl)
    },
  }
}

function isGateNeeded(): boolean {
  return !isMainlandEdition() && readLocalPreference(CHOICE_KEY) !== 'international'
}

/** Settles the status by the backend's answer. One that comes after the guard can still raise the question. */
export function checkRegion(
  getClientRegion: () => Promise<{ mainlandChina: boolean }>,
  changeStatus: ChangeStatus,
): () => void {
  const letIn = () => changeStatus((current) => (current === 'checking' ? 'allowed' : current))
  const guard = setTimeout(letIn, GUARD_MS)
  let isOver = false
  void getClientRegion()
    .then(
      ({ mainlandChina }) => mainlandChina,
      () => false,
    )
    .then((isMainland) => {
      if (isOver) return
      if (isMainland) changeStatus(() => 'confirmation')
      else letIn()
    })
  return () => {
    isOver = true
    clearTimeout(guard)
  }
}
