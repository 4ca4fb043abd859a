/**
 * Maps the result keys of the car and driver pickers to the fields of an `AssignmentRow`. The routes import this
 * file, so what it imports is downloaded before the login.
 */
export const rowKeys = {
  'info-carId': 'carid',
  'info-carNo': 'carno',
  'info-carModelId': 'carModel',
  'info-carModelName': 'carmodelname',
  'info-driverId': 'driverId',
  'info-driverName': 'driverName',
} as const
