import { Link } from '@tanstack/react-router'
import { type ComponentProps, createContext, useContext } from 'react'
import { skillReference } from '#renderer/messages/skills'

const SKILL_REFERENCE_HREF = '#note:'

/** The notes that a skill's text refers to, by the id of the reference. */
export const SkillReferences = createContext<ReadonlyMap<string, string>>(new Map())

const BADGE =
  'mx-0.5 inline-grid h-4 min-w-4 place-items-center rounded-full bg-foreground/8 px-1 align-text-top text-2xs font-medium text-muted-foreground no-underline tabular-nums'

/** A link of a skill's text, drawn as a number where it refers to a note. */
export function SkillTextLink(props: ComponentProps<'a'>) {
  const { href, children } = props
  if (!href?.startsWith(SKILL_REFERENCE_HREF)) return <a {...props} />
  return <SkillReferenceToken id={href.slice(SKILL_REFERENCE_HREF.length)} index={String(children)} />
}

export function SkillReferenceToken({ id, index }: { id: string; index: string }) {
  const noteId = useContext(SkillReferences).get(id)
  if (noteId === undefined) return <span className={BADGE}>{index}</span>
  return (
    <Link
      to="/boards/$noteId"
      params={{ noteId }}
      aria-label={skillReference({ index })}
      className={`${BADGE} outline-ring hover:bg-foreground/14 focus-visible:outline-2`}
      // The text around it handles clicks on links that lead out of the application.
      onClick={(event) => event.stopPropagation()}
    >
      {index}
    </Link>
  )
}
