/*
 * Draws a skill as a catalogue card with an emblem and two buttons, and the grid of placeholders
 * shown before skills are there. The card opens the details, while its buttons turn the skill on
 * or off and use it. The buttons are exported on their own, so that another view can offer the
 * same pair. Nothing is stored here: the state comes from the skill, and clicks go to the
 * callbacks.
 */
import { SkillIcon } from '#renderer/chat/composer/skill-icon'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/skills'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Skeleton } from '#renderer/ui/skeleton'
import type { AgentSkill } from '#shared/backend-api/agent-skills'
import { CatalogueCard } from '../catalogue/catalogue-card'
import { CATALOGUE_GRID } from '../catalogue/catalogue-page'
import type { SkillActions } from './use-skill-actions'

const SKELETON_KEYS = [1, 2, 3, 4, 5, 6, 7, 8]

interface SkillCardProps extends Pick<SkillActions, 'onUse' | 'onToggleEnable'> {
  readonly skill: AgentSkill
  readonly selected?: boolean
  /**
   * Blocks the on/off button while a change is on its way. The use button stays available.
   */
  readonly enablePending: boolean
  onOpenDetail(skill: AgentSkill): void
}

/**
 * The rest object holds onUse, onToggleEnable and enablePending, which go to the buttons
 * untouched. A prop added to the card's interface lands there too unless it is taken out here.
 */
export function SkillCard({ skill, selected = false, onOpenDetail, ...buttons }: SkillCardProps) {
  return (
    <div data-skill-id={skill.id} className="grid min-w-0">
      <CatalogueCard
        name={skill.name}
        about={skill.description}
        isCurrent={selected}
        emblem={<SkillEmblem skill={skill} />}
        actions={<SkillButtons skill={skill} {...buttons} />}
        onOpen={() => onOpenDetail(skill)}
      />
    </div>
  )
}

function SkillEmblem({ skill }: { skill: AgentSkill }) {
  return (
    <span
      aria-hidden="true"
      className="grid size-7 shrink-0 place-items-center rounded-md bg-foreground/6 text-muted-foreground"
    >
      <SkillIcon skill={skill} size={16} />
    </span>
  )
}

type SkillButtonsProps = Pick<SkillCardProps, 'skill' | 'onUse' | 'onToggleEnable' | 'enablePending'>

/**
 * The toggle passes the wanted state, not the current one: a skill that is on calls
 * onToggleEnable(skill, false). Its accessible label stays the same in both states, and
 * aria-pressed tells them apart.
 */
export function SkillButtons({ skill, enablePending, onUse, onToggleEnable }: SkillButtonsProps) {
  const { name, isEnabled } = skill
  return (
    <>
      <Button
        variant="ghost"
        size="sm"
        aria-pressed={isEnabled}
        aria-label={m.skillTurnOnLabel({ name })}
        disabled={enablePending}
        className={joinClassNames(
          'px-1.5 motion-safe:active:scale-96',
          !isEnabled && 'text-primary hover:text-primary',
        )}
        onClick={() => onToggleEnable(skill, !isEnabled)}
      >
        {isEnabled && <ControlIconCheck />}
        {isEnabled ? m.skillOn() : m.skillTurnOn()}
      </Button>
      <Button
        variant="outline"
        size="sm"
        aria-label={m.skillUseLabel({ name })}
        className="motion-safe:active:scale-96"
        onClick={() => onUse(skill)}
      >
        {m.skillUse()}
      </Button>
    </>
  )
}

/**
 * Uses the grid class of the catalogue, so the placeholders fall into the same columns as the
 * cards. It is hidden from assistive technology.
 */
export function SkillGridSkeleton() {
  return (
    <div aria-hidden="true" className={CATALOGUE_GRID}>
      {SKELETON_KEYS.map((key) => (
        <div key={key} className="flex flex-col gap-3 rounded-lg bg-card p-3 shadow-card">
          <div className="flex items-center gap-2.5">
            <Skeleton className="size-7 rounded-md" />
            <Skeleton className="h-3.5 w-2/5" />
          </div>
          <Skeleton className="h-3 w-full" />
          <Skeleton className="mb-1 h-3 w-3/5" />
        </div>
      ))}
    </div>
  )
}
