import { get, post, type Reply } from '@/outside/backend'
import { encryptPassword } from '@/outside/password'
import { code0, code0or200, recordPresent } from '@/outside/success'
import { loadOnTap } from '@/shell/arrivals'

export interface Captcha {
  id: string
  image: string
}

interface Credentials {
  username: string
  password: string
  captchaId: string
  captcha: string
}

export interface CurrentUser {
  username: string
  userId: string
  orgId: string
  orgName: string
  mobile: string
  name?: string
  parentId: string
  unitName: string
  unitId: string
  roleNames: string
  /** Users without a role can't sign in from an outside system. */
  roleIds?: unknown[] | string | null
  isLeaseService?: string
  setting?: { menutype?: string; leaseduser?: string }
}

/** The response has one member: the key is the captcha's id, the value its image. */
export async function fetchCaptcha(): Promise<Captcha | undefined> {
  const reply = await get<Record<string, string>>('/api/catpcha/digitalCaptcha', { success: recordPresent })
  const [first] = Object.entries(reply.ok ? reply.body : {})
  return first && { id: first[0], image: first[1] }
}

const hasToken = (body: unknown) => Boolean((body as { token?: string } | null)?.token)

/** Returns a refusal without sending a request if the password can't be encrypted. */
export async function signIn(
  path: 'login' | 'loginNoValidate',
  given: Credentials,
): Promise<Reply<{ token: string }>> {
  const password = await loadOnTap(() => encryptPassword(given.password))
  if (!password) return { ok: false, refused: true, body: {} }
  return post<{ token: string }>(
    `/api/system/${path}`,
    { username: given.username, password, rememberme: 0 },
    {
      headers: { dapoCaptchaKey: given.captchaId, dapoCaptcha: JSON.stringify({ code: given.captcha }) },
      success: hasToken,
    },
  )
}

export const fetchCurrentUser = () =>
  get<CurrentUser>('/api/system/vornCurrentUserDetails', { success: recordPresent })

/** Exchanges the access token of an outside system for a token of the main backend. */
export const signInFrom = (source: string, access_token: string) =>
  post<{ token: string }>('/api/system/single', undefined, {
    query: { access_token, source },
    success: hasToken,
  })

export const sendResetCode = (phonenumber: string, username: string) =>
  post('/api/getVerificationCode', { phonenumber, username }, { success: code0 })

export const resetPassword = (username: string, verificationcode: string) =>
  post('/api/resetUserDetails', { username, verificationcode }, { success: code0or200 })
