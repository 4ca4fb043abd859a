import { lookups } from '../core/dictionaries.ts'
import { files } from '../core/files.ts'
import type { Area } from '../core/platform.ts'
import { workflowCalls } from '../core/workflowCalls.ts'
import { account } from './account/index.ts'
import { assets } from './assets/index.ts'
import { costs } from './costs/index.ts'
import { crossDepartment } from './cross-department/index.ts'
import { establishment } from './establishment/index.ts'
import { fencing } from './fences/index.ts'
import { fleet } from './fleet/index.ts'
import { home } from './home/index.ts'
import { lease } from './lease/index.ts'
import { insurance } from './insurance/index.ts'
import { maintenance } from './maintenance/index.ts'
import { monitoring } from './monitoring/index.ts'
import { news } from './news/index.ts'
import { organisationTrees } from './organisation/index.ts'
import { pelService } from './pel/index.ts'
import { reports } from './reports/index.ts'
import { supervision } from './supervision/index.ts'
import { userAdministration } from './users/index.ts'
import { vehicleUse } from './vehicle-use/index.ts'

/** All areas of the platform, in the order in which they add their sample data. */
export const areas: Area[] = [
  lookups,
  { serve: files },
  { serve: workflowCalls },
  account,
  organisationTrees,
  userAdministration,
  fleet,
  vehicleUse,
  lease,
  monitoring,
  fencing,
  costs,
  assets,
  establishment,
  maintenance,
  insurance,
  reports,
  supervision,
  pelService,
  crossDepartment,
  home,
  news,
]

/** Raise this number when the code can't read older tables. The platform then starts with new ones. */
export const tablesVersion = 1
