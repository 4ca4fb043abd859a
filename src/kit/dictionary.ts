import { onActivated, reactive, ref } from 'vue'
import { get } from '@/outside/backend'
import { onSessionRenewed } from '@/outside/session'
import { code0, recordPresent } from '@/outside/success'
import { isSame } from '@/shell/menu'

export interface DictionaryEntry {
  dicValue: string | number
  dicDisplay: string
  dicOrder: string | number
}

export interface Choice {
  text: string
  value: string
}

/** A code table of the server. Codes become texts in whatever order table and record arrive. */
export function useDictionary(dicType: number) {
  const entries = ref<DictionaryEntry[]>([])
  let isMissing = false
  const load = () =>
    get<{ data: DictionaryEntry[] }>('/api/getDicByType', {
      query: { dicType },
      success: code0,
    }).then((reply) => {
      if (reply.ok) entries.value = reply.body.data ?? []
      isMissing = !reply.ok
      return reply
    })
  const loaded = load()
  // A form that waited under its picker gets another chance at its choices.
  onActivated(() => isMissing && load())
  onSessionRenewed(() => isMissing && load())

  return reactive({
    entries,
    loaded,
    choices: () =>
      entries.value.map(({ dicDisplay, dicValue }): Choice => ({
        text: dicDisplay,
        value: String(dicValue),
      })),
    /** The text of a code; a code that the table lacks stands for itself. */
    text(code: string | number | null | undefined) {
      if (!entries.value.length) return ''
      return entries.value.find((entry) => isSame(entry.dicValue, code))?.dicDisplay ?? String(code ?? '')
    },
  })
}

/** A switch of the server; empty until it has arrived. */
export function useServerSetting(name: string) {
  const value = ref('')
  const load = () =>
    get<{ sValue: string }>('/api/getTalSettingssList', {
      query: { modulename: name },
      success: recordPresent,
    }).then((reply) => {
      if (reply.ok) value.value = String(reply.body.sValue ?? '')
      return reply
    })
  onSessionRenewed(() => value.value || load())
  return reactive({ value, loaded: load() })
}
