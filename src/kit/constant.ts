/** Values that the province specifies, including the date range of the calendars. */
export const constant = {
  minDate: new Date(2010, 0, 1),
  maxDate: new Date(2030, 11, 31),
  mobileReg: /^1[3-9]\d{9}$/,
  VinReg: /^[a-zA-Z0-9]{17}$/,
  carNoReg: /^[\u4e00-\u9fa5]{1}[A-Z]{1}[A-Z_0-9]{4,5}[0-9a-zA-Z\u4e00-\u9fa5]{1}$/,
}
