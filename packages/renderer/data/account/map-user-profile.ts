import { createMapper } from '#renderer/foundation/http/create-mapper'
import { type User, type UserProfileDto, userSchema } from '#shared/backend-api/user'

type Scalar = string | number | null | undefined

const optionalText = (value: Scalar) => value?.toString()
const optionalNumber = (value: Scalar) => (value === null || value === undefined ? undefined : Number(value))

export const mapUserProfileDto = createMapper<UserProfileDto, User>({
  name: 'UserProfileDto → User',
  target: userSchema,
  fields: {
    uid: ({ uid }) => String(uid),
    name: ({ name }) => String(name),
    createTime: ({ createTime }) => Number(createTime),
    avatar: ({ avatar }) => optionalText(avatar),
    email: ({ email }) => optionalText(email),
    phone: ({ phone }) => optionalText(phone),
    language: ({ language }) => optionalText(language),
    region: ({ region }) => optionalText(region),
    loginTime: ({ loginTime }) => optionalNumber(loginTime),
    bindings: ({ bindings }) => bindings ?? undefined,
  },
})
