import type { Account } from '../account/account-store'

/** What to listen for. Where the language must be found out, Chinese is written in the application's script. */
export function heardLanguage({ locale }: Account, named: string | undefined): string | undefined {
  const isNamed = named !== undefined && named !== 'auto'
  return isNamed || locale !== 'zh-TW' ? named : 'und-Hant'
}
