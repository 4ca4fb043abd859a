// Options that bar charts have in common.

export const hidden = { show: false }
export const tooltip = { trigger: 'axis', axisPointer: { type: 'shadow' }, confine: true }
export const legend = { top: 0, right: 0, selectedMode: false }

/** An axis without its line and ticks. */
export const bareAxis = { axisLine: hidden, axisTick: hidden }
/** An axis of values that starts at 0 and leaves room above the highest bar. */
export const wholeSteps = { type: 'value', min: 0, minInterval: 1, boundaryGap: [0, '10%'] }

/** Labels for the amounts above bars. If a bar is narrower than `narrowest` pixels, its label is vertical. */
export const amountsOver =
  (narrowest: number) =>
  ({ rect }: { rect: { width: number } }) =>
    rect.width < narrowest
      ? { rotate: 90, align: 'left', verticalAlign: 'middle' }
      : { rotate: 0, align: 'center', verticalAlign: 'bottom' }
