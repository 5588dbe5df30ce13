import { Outlet } from '@tanstack/react-router'
import { signOut } from '#renderer/account/sign-out'
import { useUserProfile } from '#renderer/account/user-profile'
import { accountSignOut } from '#renderer/messages/account'
import { Button } from '#renderer/ui/button'
import { UserAvatar } from '#renderer/ui/user-avatar'

/** The frame of a signed-in user's pages: who is signed in, and the way out. */
export function PlainFrame() {
  const { name, avatar, avatarLoading } = useUserProfile().display
  return (
    <div className="flex h-dvh flex-col bg-background text-foreground">
      <header className="flex h-12 shrink-0 items-center justify-end gap-2 px-4 app-drag-region">
        <UserAvatar src={avatar} alt={name} isLoading={avatarLoading} />
        <span className="truncate text-row">{name}</span>
        <Button variant="outline" className="app-no-drag ms-2" onClick={signOut}>
          {accountSignOut()}
        </Button>
      </header>
      <Outlet />
    </div>
  )
}
