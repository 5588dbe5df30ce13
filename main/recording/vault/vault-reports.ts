import type { Core } from '#main/lib/core'
import type { VaultErrorCode } from '#shared/recording-domain/storage/vault-result'
import { createSanitizedVaultFault, extractErrnoCode } from './disk/fs-errors'

const LOG_SCOPE = 'recording-vault'
const kind = 'recording-storage'

export type VaultReports = ReturnType<typeof createVaultReports>

/** What the vault logs and reports. It holds codes only: no path, id or message of a file error. */
export function createVaultReports({ log, reporter }: Pick<Core, 'log' | 'reporter'>) {
  return {
    warn: (message: string, cause: unknown) => log.warn(LOG_SCOPE, message, { errno: extractErrnoCode(cause) }),
    warnCode: (message: string, code: string) => log.warn(LOG_SCOPE, message, { code }),
    securityViolation: (key: string[]) =>
      reporter.reportDesktopWarning('Blocked invalid recording storage path access', { kind, key }),
    untrustedSender: () =>
      reporter.reportDesktopWarning('Rejected untrusted recording vault IPC sender', {
        kind,
        key: ['untrusted-ipc-sender'],
      }),
    fault(cause: unknown, operation: string, key = [operation]): VaultErrorCode {
      const { error, vaultCode, errno } = createSanitizedVaultFault(cause, operation)
      reporter.reportDesktopError(error, { kind, key, extra: { vaultCode, errno } })
      return vaultCode
    },
  }
}
