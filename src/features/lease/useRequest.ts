/*
 * Keeps the state of a lease request together while the user visits picker screens. The form, the
 * wanted vehicles and two refs are registered with `useHandover` under the keys that the pickers
 * answer with. The refs point into the same reactive objects that are returned, so an answer
 * written to a ref shows up in the form.
 */
import { reactive, ref, toRef, toRefs } from 'vue'
import { emptyRow } from '@/features/dispatch/assignment'
import { rowKeys } from '@/features/dispatch/rowKeys'
import { newCarType } from '@/features/vehicle-use/formChecks'
import { emptyTrip } from '@/features/vehicle-use/tripForm'
import { formAsField, useHandover } from '@/kit/screen/handover'
import { persistent } from '@/outside/storage'
import type { Wanted } from './request'

/** The form of a lease request, with the fields that its pickers fill. */
export function useRequest() {
  // The entries after the spread win over those of `emptyTrip`, so the stored group and user name
  // prefill the form.
  const form = reactive({
    ...emptyTrip,
    orgName: persistent.read('groupname'),
    username: persistent.read('username'),
    annexUrl: '',
    annexName: '',
    placetype: '0',
    companyName: '',
    assignTeam: '',
  })
  // Both lists start with one blank row. `emptyRow` is copied, because editing it directly would
  // change the shared constant.
  const wanted = reactive<Wanted>({ types: [newCarType()], cars: [{ ...emptyRow }] })
  const reason = ref('')
  /** True if the user left the picker `contacts` without a choice. The contact's name can then be typed. */
  const hasSeenContacts = ref(false)

  // The refs stay linked to `form`. Plain destructuring would copy the strings and cut that link.
  const fields = toRefs(form)
  const { hold } = useHandover({
    pickers: [
      'borrowcompany',
      'socialapplyReason',
      'selectContacts',
      'contacts',
      'borrowcarSelect',
      'borrowdriverSelect',
    ],
    fields: {
      'info-leaseRequest': formAsField(() => form),
      'info-hasSeenContacts': hasSeenContacts,
      'info-borrowcompanyid': fields.assignTeam,
      'info-borrowcompanyname': fields.companyName,
      'carApply-userName': fields.contactsname,
      'carApply-userPhone': fields.contactsmobile,
      useReasonName: reason,
      usereason: fields.usereason,
      'info-choosetypeList': toRef(wanted, 'types'),
      'info-carDriverInfoList': toRef(wanted, 'cars'),
    },
    // A function, so that the current array is read even after `cars` has been replaced.
    rows: () => wanted.cars,
    ofRow: rowKeys,
    // Once true, the flag stays true, even if a name is entered later.
    returned: (picker) => (hasSeenContacts.value ||= picker === 'contacts' && !form.contactsname),
  })

  return { form, wanted, reason, hasSeenContacts, hold }
}
