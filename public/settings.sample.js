// Settings of an installation. Copy this file to settings.js beside index.html and edit the copy.
// New builds replace only this sample. Missing settings are empty.
// Without settings.js, the app sends no requests.

window.settings = {
  // The URL of the main backend (scheme, host and port), without "/" at the end.
  // Empty: the server that serves the app.
  backend: 'https://api.example.gov.cn',

  // Prefix for the paths of pictures of the older interface, such as "files/Photo/1.jpg".
  // Empty: the root of the server that serves the app.
  images: 'https://api.example.gov.cn/',

  // The URL of the pel service, with "/" at the end, and the prefix for the paths of its files.
  pelService: 'https://pel.example.gov.cn/',
  pelFiles: 'https://pel.example.gov.cn/',

  // The name of the root in the pel service's tree of units.
  pelRoot: '全省公务用车单位',

  // The main backend's RSA public key (1024 bits), in Base64 on one line, without "BEGIN" and "END".
  // Without it, users can't sign in.
  passwordKey: '',

  // Contact data on the personal pages.
  hotline: '400-000-0000',
  supportAccount: '800000000',
  owner: '省机关事务管理局',
  supportCompany: '省公务用车信息服务中心',

  // Pages that the app shows in a frame.
  privacyPage: 'https://www.example.gov.cn/privacy.html',
  serviceLinePage: 'https://www.example.gov.cn/service.html',

  // The URL of the map tiles (GCJ-02), with {x}, {y} and {z} for column, row and zoom.
  mapTiles: 'https://map.example.gov.cn/tile?x={x}&y={y}&z={z}',

  // The URL of the map service that finds the address of a position, with "/" at the end, and its key.
  mapService: 'https://map.example.gov.cn/',
  mapKey: '',

  // The initial centre of an empty map: longitude and latitude.
  mapCentre: [115.875, 28.68],

  // The external ride-hailing service: its name, the URL of its page, and the parameters for this page.
  // The signature covers the timestamp (in milliseconds). Without `ridePage`, the app shows "该服务暂未开放".
  rideName: '公务出行',
  ridePage: '',
  rideScene: '',
  rideTimestamp: '',
  rideSignature: '',
}
