import type { Ref } from 'vue'

/** Fields that the forms of a trip share, with the names of `Trip`. */
export const emptyTrip = {
  username: '',
  usermobile: '',
  contactsname: '',
  contactsmobile: '',
  preusetime: '',
  prereturntime: '',
  startplace: '',
  toplace: '',
  useTime: '',
  usernum: '',
  usereason: '',
  applymark: '',
}

/** Returns the fields of `emptyTrip` under the keys that `useHandover` shares with the pickers. */
export const tripKeys = (fields: Record<keyof typeof emptyTrip, Ref<string>>) => ({
  'carApply-userPerson': fields.username,
  'carApply-userPersonPhone': fields.usermobile,
  'carApply-userName': fields.contactsname,
  'carApply-userPhone': fields.contactsmobile,
  'carApply-beginTime': fields.preusetime,
  'carApply-endTime': fields.prereturntime,
  'carApply-reportPlace': fields.startplace,
  'carApply-destination': fields.toplace,
  'carApply-userNum': fields.usernum,
  'carApply-tips': fields.applymark,
})
