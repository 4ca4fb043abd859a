const screens = {
  obdCarData: {
    title: '实时数据',
    fields: [
      ['瞬时速度：', 'speed', ' KM/h'],
      ['发动机转速：', 'engine_speed', ' rpm'],
      ['电瓶电压：', 'battery_voltage', ' V'],
      ['发动机负荷：', 'engine_load', ' %'],
      ['冷却液温度：', 'coolant_temp', ' °C'],
      ['进管绝对压力：', 'map', ' kPa'],
      ['进气温度：', 'intake_temp', ' °C'],
      ['进气流量：', 'intake_flow', ' g/s'],
    ],
  },
  obdCarStatistics: {
    title: '车况统计',
    fields: [
      ['累计里程：', 'total_mileage', ' KM'],
      ['累计油耗：', 'total_oil', ' L'],
      ['平均油耗：', 'avgoil', ' L/KM'],
      ['平均速度：', 'avgspeed', ' KM/h'],
      ['累计行驶时间：', 'drive_time', ' h'],
      ['累计急转弯：', 'behavior_02', ' 次'],
      ['累计急加速：', 'behavior_00', ' 次'],
      ['累计急减速：', 'behavior_01', ' 次'],
    ],
  },
} as const

export type DiagnosticsScreen = keyof typeof screens
type Field = (typeof screens)[DiagnosticsScreen]['fields'][number][1]

/** Values that the vehicle's terminal has measured. `drive_time` is in seconds. */
export type Diagnostics = Partial<Record<Field, number | string | null>>

export const titleOf = (screen: DiagnosticsScreen) => screens[screen].title

/** Returns labels with values. Values have no unit. If a value is missing or 0, only its unit is shown. */
export function diagnosticLines(screen: DiagnosticsScreen, record?: Diagnostics) {
  return screens[screen].fields.map(([label, field, unit]): [string, string] => {
    const value = Number(record?.[field])
    if (!value) return [label, record ? unit : '']
    return [label, field === 'drive_time' ? (value / 3600).toFixed(2) : String(value)]
  })
}
