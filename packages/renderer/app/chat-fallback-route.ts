import { createRoute, redirect } from '@tanstack/react-router'
import { LANDING_ROUTE } from '#renderer/foundation/routing/internal-route'
import { authenticatedRoute } from '#renderer/foundation/routing/require-session'

/** The tray, the voice keyboard and notifications link to chats, for which there are no pages yet. */
export const chatFallbackRoute = createRoute({
  getParentRoute: () => authenticatedRoute,
  path: '/ai/$',
  async beforeLoad() {
    const [{ toastApi }, { chatUnavailable }] = await Promise.all([
      import('#renderer/ui/toast-api'),
      import('#renderer/messages/workspace'),
    ])
    toastApi.info(chatUnavailable(), { id: 'chat-unavailable' })
    throw redirect({ to: LANDING_ROUTE, replace: true })
  },
})
