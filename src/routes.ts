import { account } from './features/account/routes'
import { applications } from './features/applications/routes'
import { assets } from './features/assets/routes'
import { costs } from './features/costs/routes'
import { crossDepartment } from './features/cross-department/routes'
import { dispatch } from './features/dispatch/routes'
import { establishment } from './features/establishment/routes'
import { fences } from './features/fences/routes'
import { home } from './features/home/routes'
import { lease } from './features/lease/routes'
import { insurance } from './features/insurance/routes'
import { maintenance } from './features/maintenance/routes'
import { monitoring } from './features/monitoring/routes'
import { olderAssets } from './features/older-assets/routes'
import { organisation } from './features/organisation/routes'
import { overstandardReports } from './features/overstandard-reports/routes'
import { pel } from './features/pel/routes'
import { reports } from './features/reports/routes'
import { supervision } from './features/supervision/routes'
import { samples } from './features/samples/routes'
import { users } from './features/users/routes'
import { vehicleUse } from './features/vehicle-use/routes'

export const table = {
  ...account,
  ...home,
  ...organisation,
  ...users,
  ...vehicleUse,
  ...dispatch,
  ...lease,
  ...monitoring,
  ...fences,
  ...applications,
  ...assets,
  ...olderAssets,
  ...establishment,
  ...overstandardReports,
  ...costs,
  ...reports,
  ...supervision,
  ...maintenance,
  ...insurance,
  ...samples,
  ...pel,
  ...crossDepartment,
}

type Table = typeof table

declare module '@/shell/navigation' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type
  interface RouteNames extends Table {}
}
