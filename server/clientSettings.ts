import type { Platform } from './platform.ts'

/** What an installation tells its clients; here, that everything is found at this address. */
export const clientSettings = ({ passwordKey }: Platform) => ({
  backend: '',
  images: '',
  pelService: '/pel/',
  pelFiles: '',
  passwordKey: passwordKey.publicKey,
  hotline: '0791-96123',
  supportAccount: '800012345',
  owner: '省机关事务管理局',
  supportCompany: '省公务用车信息服务中心',
  privacyPage: 'pages/privacy.html',
  serviceLinePage: 'pages/serviceLine.html',
  mapKey: '',
})
