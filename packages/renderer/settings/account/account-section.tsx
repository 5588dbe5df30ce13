import { type UserProfile, useUserProfile } from '#renderer/data/account/user-profile'
import { copyWithToast } from '#renderer/foundation/browser/clipboard'
import { ControlIconCopy } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/settings'
import { SettingsCard, SettingsSectionBody } from '#renderer/shell/settings-parts/section-block'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { UserAvatar } from '#renderer/ui/user-avatar'
import { ProfileInfoRow } from './profile-info-row'

function AccountProfileCard({
  avatar,
  avatarLoading,
  name,
  uid,
  className,
}: UserProfile['display'] & { className?: string }) {
  return (
    <SettingsCard className={joinClassNames('flex items-center gap-4 py-4', className)}>
      <UserAvatar src={avatar} alt={name} isLoading={avatarLoading} size={56} />
      <div className="min-w-0">
        <h2 className="truncate text-xl font-semibold">{name || m.settingsUnnamedUser()}</h2>
        <div className="flex items-center gap-1 text-xs text-muted-foreground">
          <span className="truncate">
            {m.settingsUserId()} {uid || '—'}
          </span>
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={m.settingsCopyUserId()}
            data-tip={m.settingsCopyUserId()}
            onClick={() => void copyWithToast(uid, m.settingsUserIdCopied())}
          >
            <ControlIconCopy className="size-3.5" />
          </Button>
        </div>
      </div>
    </SettingsCard>
  )
}

export function AccountSection() {
  const { profile, display } = useUserProfile()
  const address = profile?.email ?? profile?.phone
  return (
    <SettingsSectionBody loading={false}>
      <AccountProfileCard {...display} />
      {address && (
        <SettingsCard>
          <ProfileInfoRow label={m.settingsThisDevice()} value={address} />
        </SettingsCard>
      )}
    </SettingsSectionBody>
  )
}
