import { useState } from 'react'
import { ToolKindIconSkill } from '#renderer/icons/tool-kind-icons'
import type { AgentSkill } from '#shared/backend-api/agent-skills'
import { safeLink } from '../sources/source-view'

export function SkillIcon({ skill, size = 32 }: { skill: Pick<AgentSkill, 'role' | 'icon'>; size?: number }) {
  const [failedSrc, setFailedSrc] = useState<string>()
  const src = skill.role === 'system' ? safeLink(skill.icon) : undefined
  const style = { width: size, height: size }
  if (src === undefined || src === failedSrc) return <ToolKindIconSkill style={style} className="shrink-0" />
  return (
    <img src={src} alt="" style={style} className="shrink-0 opacity-65 dark:invert" onError={() => setFailedSrc(src)} />
  )
}
