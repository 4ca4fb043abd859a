// What an installation tells the app. Copy this file to settings.js beside index.html, and change the copy:
// the next build brings a new sample, and leaves settings.js alone.
// Whatever is left out is empty. An app that finds no settings.js sends no request.

window.settings = {
  // The main backend: scheme, host and port, without "/" at the end. Empty: the server that serves the app.
  backend: 'https://api.example.gov.cn',

  // In front of the stored path of a picture of the older interface, such as "files/Photo/1.jpg".
  // Empty: the root of the server that serves the app.
  images: 'https://api.example.gov.cn/',

  // The pel service, with "/" at the end, and what stands in front of the stored path of one of its files.
  pelService: 'https://pel.example.gov.cn/',
  pelFiles: 'https://pel.example.gov.cn/',

  // The name at the top of the pel service's tree of units.
  pelRoot: '全省公务用车单位',

  // The main backend's RSA public key (1024 bits), as Base64 text on one line, without "BEGIN" and "END".
  // Without it nobody signs in.
  passwordKey: '',

  // Texts of the personal pages.
  hotline: '400-000-0000',
  supportAccount: '800000000',
  owner: '省机关事务管理局',
  supportCompany: '省公务用车信息服务中心',

  // Pages that the app shows in a frame.
  privacyPage: 'https://www.example.gov.cn/privacy.html',
  serviceLinePage: 'https://www.example.gov.cn/service.html',

  // The map's tiles on the GCJ-02 grid, with {x}, {y} and {z} for column, row and zoom.
  mapTiles: 'https://map.example.gov.cn/tile?x={x}&y={y}&z={z}',

  // The map service's look-up of addresses, with "/" at the end, and its key.
  mapService: 'https://map.example.gov.cn/',
  mapKey: '',

  // Where a map starts that has nothing to show yet: longitude and latitude.
  mapCentre: [115.875, 28.68],

  // The outside ride-hailing service: its name, its page, and what its page wants to be told.
  // The time, in milliseconds, belongs to the signature. Without a page the app says that the service is not open.
  rideName: '公务出行',
  ridePage: '',
  rideScene: '',
  rideTimestamp: '',
  rideSignature: '',
}
