/*
 * Registers the skills page below the workspace route, with its module behind a dynamic import.
 */
import { createRoute } from '@tanstack/react-router'
import { screen } from '#renderer/foundation/routing/screen'
import { trimmedText } from '#renderer/shell/route-targets'
import { workspaceRoute } from '#renderer/shell/workspace-route'

export interface SkillsSearch {
  /** The skill whose details are open. */
  readonly skillId?: string
}

const skillsRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: '/ai/skills',
  // The raw value can have any type, so it goes through trimmedText; other parameters are not
  // copied.
  validateSearch: (search: Record<string, unknown>): SkillsSearch => ({ skillId: trimmedText(search.skillId) }),
  component: screen(() => import('./skills-page'), 'SkillsPage'),
})

export const skillsRoutes = [skillsRoute] as const
