import { asPage } from '@/kit/reading/pagedList'
import { partOf, pel, type Reply } from '@/outside/backend'
import { persistent, temporary } from '@/outside/storage'

/** The signed-in user as the pel service knows them. */
export interface PelUser {
  user_id: string
  /** The account, and the person's name. */
  name: string
  family_name: string
  mobile?: string
  GROUPNAME: string
  AREACODE: string
  /** 5: sees the units of all areas. 17: may pass a decision on to other leaders. */
  role_id: string
}

/** Reads who is signed in. Other screens find it in the four keys, which go when somebody else signs in. */
export async function fetchPelUser() {
  const login = persistent.read('userId')
  const reply = await partOf(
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

/** A request in the name of the pel user, for whom it waits where they are not known yet. */
export async function asPelUser<Body>(ask: (user: PelUser) => Promise<Reply<Body>>): Promise<Reply<Body>> {
  const known = temporary.read('userInfo')
  if (known) return ask(JSON.parse(known))
  const user = await fetchPelUser()
  return user.ok ? ask(user.body) : (user as Reply<never>)
}

/** Who is signed in, for a form that shows it. */
export const readPelUser = () => asPelUser(async (user) => ({ ok: true, body: user }))

export interface PelPage<Row> {
  list?: Row[]
  total?: number
  pages?: number
}

/** Pages are counted from 1. */
interface Paging {
  pi: number
  ps: number
}

/** A page of one of the service's lists, which all answer alike. */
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
