import type { ComponentProps } from 'react'
import { signOut } from '#renderer/auth/sign-out'
import { useUserProfile } from '#renderer/data/account/user-profile'
import { InterfaceIconChevronDown, InterfaceIconSettings, InterfaceIconSignIn } from '#renderer/icons/interface-icons'
import { accountSignOut } from '#renderer/messages/account'
import { settingsTitle } from '#renderer/messages/settings'
import { sidebarAccount } from '#renderer/messages/sidebar'
import { useSettingsDialog } from '#renderer/shell/settings-opener'
import { FOCUS_RING } from '#renderer/shell/sidebar-rows/sidebar-look'
import {
  DeferredDropdownMenu,
  DeferredDropdownMenuContent,
  DeferredDropdownMenuTrigger,
} from '#renderer/ui/deferred-dropdown-menu'
import { DropdownMenuItem, DropdownMenuSeparator } from '#renderer/ui/dropdown-menu'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { UserAvatar } from '#renderer/ui/user-avatar'

export function useAccountLabel(): string {
  return useUserProfile().display.name || sidebarAccount()
}

/** The footer of the sidebar. */
export function AccountButton({ onItemClick }: { onItemClick(): void }) {
  return (
    <AccountMenu onSettingsOpened={onItemClick} className="flex h-10 w-full items-center gap-2 pr-2.5 pl-2">
      <span data-sidebar-motion-source="account" className="flex shrink-0">
        <AccountAvatar />
      </span>
      <span className="truncate text-row font-medium">{useAccountLabel()}</span>
      <InterfaceIconChevronDown className="ms-auto size-3.5 shrink-0 text-muted-foreground" />
    </AccountMenu>
  )
}

export function CompactAccountButton() {
  return (
    <AccountMenu aria-label={useAccountLabel()} className="grid size-8 place-items-center">
      <AccountAvatar />
    </AccountMenu>
  )
}

function AccountAvatar() {
  const { avatar, avatarLoading } = useUserProfile().display
  const label = useAccountLabel()
  return (
    <span aria-hidden="true" className="flex">
      <UserAvatar src={avatar} alt={label} isLoading={avatarLoading} />
    </span>
  )
}

function AccountMenu({
  className,
  onSettingsOpened,
  ...trigger
}: ComponentProps<'button'> & { onSettingsOpened?(): void }) {
  const { openDialog } = useSettingsDialog()

  function openSettings(): void {
    openDialog()
    onSettingsOpened?.()
  }

  return (
    <DeferredDropdownMenu>
      <DeferredDropdownMenuTrigger
        data-account-menu=""
        className={joinClassNames(
          'rounded-full hover:bg-foreground/4 aria-expanded:bg-foreground/6',
          FOCUS_RING,
          className,
        )}
        {...trigger}
      />
      <DeferredDropdownMenuContent side="top">
        <DropdownMenuItem onClick={openSettings}>
          <InterfaceIconSettings className="size-4" />
          {settingsTitle()}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem onClick={() => void signOut()}>
          <InterfaceIconSignIn className="size-4" />
          {accountSignOut()}
        </DropdownMenuItem>
      </DeferredDropdownMenuContent>
    </DeferredDropdownMenu>
  )
}
