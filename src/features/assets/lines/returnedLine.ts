import { onMounted, type Ref, ref, shallowRef, watch } from 'vue'
import type { Form } from '@/features/applications/form'
import type { AttachmentReference } from '@/kit/asking/uploads'
import { useRecord } from '@/kit/reading/loaded'
import { useWrite } from '@/kit/sending/write'
import { toast } from '@/kit/showing/messages'
import { handedRecords } from '@/shell/navigation'
import { fileLineAgain, readHead, readLine } from './api'
import { lineFilingTexts } from './line'
import type { AssetLine, SentAssetLine } from './records'

/** Loads a returned purchase or disposal into a form, and sends it again. */
export function useReturnedLine<Vehicle>(
  fill: (line: AssetLine) => Pick<Form<Vehicle>, 'vehicles'> & { kind?: string },
) {
  const write = useWrite()
  const { row } = handedRecords<{ row: AssetLine }>()
  const head = row && useRecord(() => readHead(row.bizid))
  const line = row && useRecord(() => readLine(row.did), { failed: '获取失败！' })
  const storedLetters = shallowRef<AttachmentReference[]>()
  const unit = { orgId: row?.orgId ?? '', orgName: row?.orgName ?? '' }
  const form = ref({ ...unit, contact: '', phone: '', kind: '0', vehicles: [], letters: [] }) as Ref<
    Form<Vehicle>
  >

  // True if the form was restored with letters after a reload in a picker. They replace the stored letters.
  let hasLetters = false
  onMounted(() => (hasLetters = form.value.letters.length > 0))
  watch(
    () => line?.value,
    (loaded) => loaded && !form.value.vehicles.length && Object.assign(form.value, fill(loaded)),
  )
  // Fills only empty fields, because the user may have typed before the head was loaded.
  watch(
    () => head?.value,
    (loaded) => {
      form.value.contact ||= loaded?.linkman ?? ''
      form.value.phone ||= loaded?.linkmantel ?? ''
      if (hasLetters) return
      form.value.letters = storedLetters.value = [...(loaded?.multifiles ?? []), ...form.value.letters]
    },
  )

  function sendAgain(lines: SentAssetLine[]) {
    // Without the loaded head, the request would delete the stored remarks and letters.
    if (!row || !head?.value) {
      void head?.load()
      return toast.failed('申请信息尚未加载，请稍后再试')
    }
    const kept = {
      bizid: row.bizid,
      applyremark: head.value.applyremark,
      firstlvlcomments: head.value.firstlvlcomments,
    }
    return write(() => fileLineAgain(form.value, lines, kept), lineFilingTexts)
  }

  return { form, head, line, storedLetters, sendAgain }
}
