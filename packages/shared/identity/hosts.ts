import type { BackendCellId } from '../backend-api/cells'

// Addresses of the company's own servers. Until it names them they end in ".invalid", which no network resolves.

/** The product in a browser. */
export const WEB_APPLICATION_HOST = 'app.tessaloom.invalid'

/** The maker's site, which also receives sign-ins from WeChat. */
export const WEB_SITE_HOST = 'www.tessaloom.invalid'

/** The pages of the sign-in service are on subdomains of this host. */
export const SIGN_IN_PAGE_HOST_SUFFIX = '.sign-in.tessaloom.invalid'

/** Servers of static files, one a region. */
export const CDN_EXACT_HOSTS: readonly string[] = ['static.cn.tessaloom.invalid', 'static.us.tessaloom.invalid']

/** The store of uploaded files: this host and everything below it. */
export const MYCLOUD_APEX_HOST = 'files.tessaloom.invalid'

/** The web application beside each backend, whose page signs people in for the desktop. */
export const HOSTED_ORIGIN_BY_CELL: Readonly<Record<BackendCellId, string>> = {
  'cn-prod': 'https://app.cn.tessaloom.invalid',
  'cn-test': 'https://app.test.tessaloom.invalid',
  'us-prod': `https://${WEB_APPLICATION_HOST}`,
}
