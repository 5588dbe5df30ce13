import { registerTarget } from '../control/recorder'
import { HostObject } from '../host-object'

type Theme = 'light' | 'dark'

/** Pages follow it with `prefers-color-scheme`. The system theme is light until the control socket changes it. */
class NativeTheme extends HostObject {
  readonly shouldUseHighContrastColors = false
  readonly prefersReducedTransparency = false
  private source: Theme | 'system' = 'system'
  private systemTheme: Theme = 'light'

  constructor() {
    super()
    this.on('-system-theme', (_, theme: Theme) => {
      this.change(() => {
        this.systemTheme = theme
      })
    })
  }

  get themeSource(): Theme | 'system' {
    return this.source
  }

  set themeSource(source: Theme | 'system') {
    this.change(() => {
      this.source = source
    })
  }

  get shouldUseDarkColors(): boolean {
    return (this.source === 'system' ? this.systemTheme : this.source) === 'dark'
  }

  private change(apply: () => void): void {
    const wasDark = this.shouldUseDarkColors
    apply()
    if (this.shouldUseDarkColors !== wasDark) this.emit('updated')
  }
}

export const nativeTheme = new NativeTheme()
registerTarget('nativeTheme', nativeTheme)
