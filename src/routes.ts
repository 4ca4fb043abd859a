/*
 * Merges the route tables of the features imported here into one object keyed by route name, and
 * turns that object's type into the set of names that `src/shell/navigation.ts` accepts. `table`
 * exists at runtime, while the declaration at the end serves only the type check.
 */
import { accountRoutes } from './features/account/routes'
import { applicationsRoutes } from './features/applications/routes'
import { assetsRoutes } from './features/assets/routes'
import { costsRoutes } from './features/costs/routes'
import { crossDepartmentRoutes } from './features/cross-department/routes'
import { dispatchRoutes } from './features/dispatch/routes'
import { establishmentRoutes } from './features/establishment/routes'
import { fencesRoutes } from './features/fences/routes'
import { homeRoutes } from './features/home/routes'
import { insuranceRoutes } from './features/insurance/routes'
import { leaseRoutes } from './features/lease/routes'
import { maintenanceRoutes } from './features/maintenance/routes'
import { monitoringRoutes } from './features/monitoring/routes'
import { olderAssetsRoutes } from './features/older-assets/routes'
import { organisationRoutes } from './features/organisation/routes'
import { overstandardReportsRoutes } from './features/overstandard-reports/routes'
import { pelRoutes } from './features/pel/routes'
import { reportsRoutes } from './features/reports/routes'
import { samplesRoutes } from './features/samples/routes'
import { supervisionRoutes } from './features/supervision/routes'
import { usersRoutes } from './features/users/routes'
import { vehicleUseRoutes } from './features/vehicle-use/routes'

/**
 * If two features use the same route name, the later spread replaces the earlier one without an
 * error. Annotating this as a `Record<string, ...>` would widen the keys, and `RouteName` would
 * then accept any string.
 */
export const table = {
  ...accountRoutes,
  ...homeRoutes,
  ...organisationRoutes,
  ...usersRoutes,
  ...vehicleUseRoutes,
  ...dispatchRoutes,
  ...leaseRoutes,
  ...monitoringRoutes,
  ...fencesRoutes,
  ...applicationsRoutes,
  ...assetsRoutes,
  ...olderAssetsRoutes,
  ...establishmentRoutes,
  ...overstandardReportsRoutes,
  ...costsRoutes,
  ...reportsRoutes,
  ...supervisionRoutes,
  ...maintenanceRoutes,
  ...insuranceRoutes,
  ...samplesRoutes,
  ...pelRoutes,
  ...crossDepartmentRoutes,
}

/**
 * The alias is needed because an interface can't extend `typeof table` directly.
 */
type Table = typeof table

/**
 * Merges into the empty `RouteNames`, which makes `RouteName` the union of the keys above and lets
 * `QueryOf` find the query type of each route.
 */
declare module '@/shell/navigation' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type
  interface RouteNames extends Table {}
}
