import { onActivated, reactive, ref, shallowReactive } from 'vue'
import { get, isSame, mapBody, pel } from '@/outside/backend'
import { type DictionaryName, dictionaryTypes } from '@/outside/dictionaryTypes'
import { onSessionRenewed } from '@/outside/session'
import { code0, recordPresent } from '@/outside/success'
import { withLoadState } from './loaded'

export interface DictionaryEntry {
  dicValue: string | number
  dicDisplay: string
  dicOrder: string | number
}

export interface Choice {
  text: string
  value: string
}

const readTable = (dicType: number) =>
  mapBody(
    get<{ data?: DictionaryEntry[] }>('/api/getDicByType', { query: { dicType }, success: code0 }),
    ({ data }) => data ?? [],
  )

/** An entry in the format of the pel service. */
export interface PelDictionaryEntry {
  sysdict_code: string | number
  sysdict_name: string
}

const readPelTable = (dicTypes: string) =>
  mapBody(
    pel.get<{ object?: Record<string, PelDictionaryEntry[]> }>('dicNoPageByTypes', { query: { dicTypes } }),
    ({ object }) =>
      (object?.[dicTypes] ?? []).map(({ sysdict_code, sysdict_name }, dicOrder) => ({
        dicValue: sysdict_code,
        dicDisplay: sysdict_name,
        dicOrder,
      })),
  )

/** Loads a dictionary, which maps codes to labels. Its labels appear as soon as it has loaded. */
export function useDictionary(name: DictionaryName) {
  const type = dictionaryTypes[name]
  const isPel = typeof type === 'string'
  const entries = ref<DictionaryEntry[]>([])
  const source = shallowReactive({ isLoaded: false, isLoading: true, load })
  async function load() {
    source.isLoading = true
    const reply = await (isPel ? readPelTable(type) : readTable(type))
    if (reply.ok) entries.value = reply.body
    Object.assign(source, { isLoaded: reply.ok, isLoading: false })
    return reply
  }
  const loaded = load()
  // Repeats a failed request when the user comes back to the screen or signs in again.
  const loadMissing = () => source.isLoaded || source.isLoading || load()
  onActivated(loadMissing)
  onSessionRenewed(loadMissing)

  return reactive({
    entries,
    loaded,
    source,
    /** Returns all entries as choices. `first` are further choices before them, such as "全部". */
    choices: (...first: Choice[]) =>
      withLoadState(source, [
        ...first,
        ...entries.value.map(({ dicDisplay, dicValue }) => ({ text: dicDisplay, value: String(dicValue) })),
      ]),
    /** Returns the label of a code. An unknown code is returned as it is, or as "" for the pel service. */
    text(code: string | number | null | undefined) {
      if (!entries.value.length || (isPel && !code)) return ''
      const entry = entries.value.findLast(({ dicValue }) => isSame(dicValue, code))
      return entry?.dicDisplay ?? (isPel ? '' : String(code ?? ''))
    },
  })
}

/** Loads a setting of the server. `value` is empty until it has loaded. */
export function useServerSetting(name: string) {
  const value = ref('')
  const source = shallowReactive({ isLoaded: false, isLoading: true, load })
  async function load() {
    const reply = await get<{ sValue: string }>('/api/getTalSettingssList', {
      query: { modulename: name },
      success: recordPresent,
    })
    if (reply.ok) value.value = String(reply.body.sValue ?? '')
    Object.assign(source, { isLoaded: reply.ok, isLoading: false })
    return reply
  }
  onSessionRenewed(() => value.value || load())
  return reactive({ value, loaded: load(), source })
}
