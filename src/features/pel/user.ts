import { asPage } from '@/kit/reading/pagedList'
import { mapBody, pel, type Reply } from '@/outside/backend'
import { persistent, temporary } from '@/outside/storage'

/** The data of the signed-in user in the pel service. */
export interface PelUser {
  user_id: string
  /** `name` is the account, `family_name` the name of the person. */
  name: string
  family_name: string
  mobile?: string
  GROUPNAME: string
  AREACODE: string
  /** 5: sees the units of all areas. 17: may pass a decision on to other leaders. */
  role_id: string
}

/** Loads the signed-in user from the pel service and stores the data for other screens. */
export async function fetchPelUser() {
  const login = persistent.read('userId')
  const reply = await mapBody(
    pel.post<{ object: PelUser }>('retrieve_userByID', { url: 'retrieve_userByID' }),
    ({ object }) => object,
  )
  if (reply.ok && login === persistent.read('userId')) {
    const user = reply.body
    temporary.write('userInfo', JSON.stringify(user))
    temporary.write('loginusername', user.family_name)
    temporary.write('logingroupname', user.GROUPNAME)
    temporary.write('loginrealname', user.name)
  }
  return reply
}

/** Sends a request that needs data of the pel user. Loads this user first if necessary. */
export async function asPelUser<Body>(ask: (user: PelUser) => Promise<Reply<Body>>): Promise<Reply<Body>> {
  const known = temporary.read('userInfo')
  if (known) return ask(JSON.parse(known))
  const user = await fetchPelUser()
  return user.ok ? ask(user.body) : user
}

/** Returns the pel user, for forms that show the user's data. */
export const readPelUser = () => asPelUser(async (user) => ({ ok: true, body: user }))

export interface PelPage<Row> {
  list?: Row[]
  total?: number
  pages?: number
}

/** `pi` is the number of the page, starting at 1, and `ps` its size. */
interface Paging {
  pi: number
  ps: number
}

/** Loads a page of a list from the pel service. All its lists have the same format. */
export const pelPage = <Row>(
  operation: string,
  filter: (user: PelUser, paging: Paging) => object,
  page: number,
  size: number,
  options?: { keepsNulls: true },
) =>
  asPelUser((user) => {
    const paging = { pi: page + 1, ps: size }
    return asPage(
      pel.post<{ object?: PelPage<Row>; pageInfo?: PelPage<Row> }>(
        operation,
        { ...filter(user, paging), url: operation, ...paging },
        options,
      ),
      ({ object, pageInfo }) => {
        const { list, total, pages } = object ?? pageInfo ?? {}
        return [list, total, pages]
      },
    )
  })
