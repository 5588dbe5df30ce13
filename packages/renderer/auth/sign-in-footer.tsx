import * as m from '#renderer/messages/sign-in'
import { LanguagePicker } from './language-picker'

export function SignInFooter() {
  return (
    <footer className="flex flex-wrap items-center justify-center gap-x-4 gap-y-1 px-4 text-xs text-subtle-foreground">
      <LanguagePicker />
      <span>
        {m.signInFooterSpeech()}
        <strong className="font-medium text-foreground">{m.signInFooterSpeechResult()}</strong>
      </span>
      <span>
        {m.signInFooterThoughts()}
        <strong className="font-medium text-foreground">{m.signInFooterThoughtsResult()}</strong>
      </span>
    </footer>
  )
}
