import { sidebarNewChat } from '#renderer/messages/sidebar'

export function sessionDisplayTitle(title: string | undefined): string {
  return title?.trim() || sidebarNewChat()
}
