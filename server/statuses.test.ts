/*
 * Compares the client's names of statuses with what the platform returns. The first test searches
 * each list once per status code and holds the results against the unfiltered list. The second
 * compares the purchase stages found in the rows with the platform's dictionary and the client's
 * texts.
 */
import { expect, test } from 'vitest'
import { progressTexts, stageTexts } from '../src/features/applications/stages.ts'
import type { AssetLine } from '../src/features/assets/lines/records.ts'
import { insuranceStatusNames as insuranceNames } from '../src/features/insurance/records.ts'
import { maintenanceStatusNames as maintenanceNames } from '../src/features/maintenance/records.ts'
import type { DictionaryEntry } from '../src/kit/reading/dictionary.ts'
import { servePlatform } from './testing.ts'

type Phone = ReturnType<Awaited<ReturnType<typeof servePlatform>>['as']>

interface Searched {
  /** The client's names of the statuses, by code. */
  names: Record<number, string>
  id: string
  name: string
  search(phone: Phone, code: string): Promise<{ data: Record<string, string>[] }>
}

/**
 * Page sizes of 999 are meant to bring a whole list in one answer; a list longer than a page would
 * make the comparison meaningless.
 */
const businesses: Record<string, Searched> = {
  insurance: {
    names: insuranceNames,
    id: 'carInsuranceId',
    name: 'status',
    search: ({ post }, code) => post('/api/insurance/query', { pageSize: 999, insuranceStatus: [code] }),
  },
  maintenance: {
    names: maintenanceNames,
    id: 'bizid',
    name: 'statusName',
    search: ({ get }, code) => get(`/api/normalMaintenanceApplyList?size=999&status=${code}`),
  },
  passes: {
    names: progressTexts,
    id: 'id',
    name: 'lcstate',
    search: ({ get }, code) => get(`/api/talCarpass/getApplyDataList?pageSize=999&lcstate=${code}`),
  },
}

test.each(Object.entries(businesses))(
  'searching the list of %s by status finds exactly the rows that show this status',
  async (_, { names, id, name, search }) => {
    const phone = (await servePlatform()).as('郑军')
    const { data: all } = await search(phone, '')
    const found: [id: string, name: string][] = []
    for (const [code, text] of Object.entries(names)) {
      // Pairs the row with the name of the searched code, not with the name in the row. A row that
      // is missed, found twice or found under another status thus breaks the equality.
      found.push(...(await search(phone, code)).data.map((row): [string, string] => [row[id], text]))
    }
    // Two empty lists would be equal as well, so the list must have some rows.
    expect(all.length).toBeGreaterThan(5)
    expect(found.sort()).toEqual(all.map((row) => [row[id], row[name]]).sort())
  },
)

test('the client and the platform use the same names for the stages of a purchase', async () => {
  const { get } = (await servePlatform()).as('郑军')
  const entries: DictionaryEntry[] = (await get('/api/getDicByType?dicType=48')).data
  const { data }: { data: AssetLine[] } = await get('/api/queryBuyOrHandle?fromWhere=0&size=999')
  const stages = new Set(data.map(({ flowstatus }) => String(flowstatus)).filter(Boolean))
  // The dictionary must list its codes in text order, and each of them must occur in at least one
  // row.
  expect([...stages].sort().map((code) => [code, stageTexts[code]])).toEqual(
    entries.map(({ dicValue, dicDisplay }) => [dicValue, dicDisplay]),
  )
})
