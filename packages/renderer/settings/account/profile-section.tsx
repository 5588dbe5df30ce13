import { useQuery } from '@tanstack/react-query'
import { userProfileRepo } from '#renderer/data/account/user-profile-repo'
import { useAccessToken } from '#renderer/foundation/session/session'
import { useLocale } from '#renderer/messages/locale'
import * as m from '#renderer/messages/settings'
import { SettingsLoadErrorRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock, SettingsSectionBody } from '#renderer/shell/settings-parts/section-block'
import { ProfileInfoRow } from './profile-info-row'
import { ProfileNameRow } from './profile-name-row'
import { ProfilePictureRow } from './profile-picture-row'
import { useProfileMutations } from './use-profile-mutations'

export function ProfileSection() {
  const { locale } = useLocale()
  const { data: profile, isPending, refetch } = useQuery(userProfileRepo.userProfileQuery(useAccessToken()))
  const { updateProfile, uploadAvatar, isUpdating, isUploading } = useProfileMutations()
  return (
    <SettingsSectionBody loading={isPending}>
      <SettingsSectionBlock title={m.settingsProfile()}>
        {profile === undefined ? (
          <SettingsLoadErrorRow onRetry={() => void refetch()} />
        ) : (
          <>
            <ProfilePictureRow
              name={profile.name}
              avatar={profile.avatar}
              isUploading={isUploading}
              onUpload={uploadAvatar}
            />
            <ProfileNameRow name={profile.name} isSaving={isUpdating} onSave={updateProfile} />
            {profile.email && <ProfileInfoRow label={m.settingsEmail()} value={profile.email} />}
            {profile.phone && <ProfileInfoRow label={m.settingsPhone()} value={profile.phone} />}
            <ProfileInfoRow
              label={m.settingsMemberSince()}
              value={new Date(profile.createTime).toLocaleDateString(locale, { dateStyle: 'long' })}
            />
          </>
        )}
      </SettingsSectionBlock>
    </SettingsSectionBody>
  )
}
