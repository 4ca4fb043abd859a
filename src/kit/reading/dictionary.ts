import { onActivated, reactive, ref, shallowReactive } from 'vue'
import { get, isSame, partOf, pel } from '@/outside/backend'
import { type DictionaryName, dictionaryTypes } from '@/outside/dictionaryTypes'
import { onSessionRenewed } from '@/outside/session'
import { code0, recordPresent } from '@/outside/success'
import { fetched } from './loaded'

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
  partOf(
    get<{ data?: DictionaryEntry[] }>('/api/getDicByType', { query: { dicType }, success: code0 }),
    ({ data }) => data ?? [],
  )

/** An entry as the pel service writes it. */
export interface PelDictionaryEntry {
  sysdict_code: string | number
  sysdict_name: string
}

const readPelTable = (dicTypes: string) =>
  partOf(
    pel.get<{ object?: Record<string, PelDictionaryEntry[]> }>('dicNoPageByTypes', { query: { dicTypes } }),
    ({ object }) =>
      (object?.[dicTypes] ?? []).map(({ sysdict_code, sysdict_name }, dicOrder) => ({
        dicValue: sysdict_code,
        dicDisplay: sysdict_name,
        dicOrder,
      })),
  )

/** A code table of one of the servers. Codes become texts in whatever order table and record arrive. */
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
  // A form that waited under its picker gets another chance at its choices.
  const loadMissing = () => source.isLoaded || source.isLoading || load()
  onActivated(loadMissing)
  onSessionRenewed(loadMissing)

  return reactive({
    entries,
    loaded,
    source,
    /** The entries to choose from, behind those given, such as "全部". */
    choices: (...first: Choice[]) =>
      fetched(source, [
        ...first,
        ...entries.value.map(({ dicDisplay, dicValue }) => ({ text: dicDisplay, value: String(dicValue) })),
      ]),
    /** The text of a code. One that the table lacks stands for itself; in the pel service it has no text, nor has 0. */
    text(code: string | number | null | undefined) {
      if (!entries.value.length || (isPel && !code)) return ''
      const entry = entries.value.findLast(({ dicValue }) => isSame(dicValue, code))
      return entry?.dicDisplay ?? (isPel ? '' : String(code ?? ''))
    },
  })
}

/** A switch of the server; empty until it has arrived. */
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
