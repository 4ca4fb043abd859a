import type { PelUser } from '@/features/pel/user'
import { useRecord } from '@/kit/reading/loaded'
import { useScreen } from '@/kit/screen/screen'
import { useWrite } from '@/kit/sending/write'
import { failureText } from '@/kit/showing/failureText'
import type { Lines } from '@/kit/showing/lines'
import { toast } from '@/kit/showing/messages'
import type { Reply } from '@/outside/backend'
import { readRequest } from './api'
import type { DispatchedCar, LentCarReturn } from './records'

/** Loads a request as soon as the screen opens. */
export function useCrossRequest(id: string, asks: (user: PelUser) => object) {
  return useRecord(id && (() => readRequest(id, asks)), {
    failed: (reply) => failureText(reply, { refused: '数据获取失败！', failed: '数据接口异常！' }),
  })
}

/** The records that the list of cars passes to the form for one car. */
export interface HandedCar {
  carInfo: DispatchedCar
  carType: string
}

/** Sends the form for one car, then goes back two screens to the request, which loads again. */
export function useCarEntry(lookIn: string) {
  const write = useWrite()
  const screen = useScreen()

  return (send: () => Promise<Reply<{ message?: string }>>) => {
    let said: string | undefined
    async function sendAndHear() {
      const reply = await send()
      if (reply.ok) said = reply.body.message
      return reply
    }
    return write(sendAndHear, {
      done: '提交成功！',
      refused: '提交失败！',
      failed: '数据接口异常！',
      lookIn,
      after() {
        if (said) toast.done(said)
        return screen.goBack(2)
      },
    })
  }
}

export const returnLines = (car: LentCarReturn): Lines => [
  ['出发时间', car.reportDate],
  ['回场里程数', car.mile],
  ['过路过桥费用', car.passPrice],
  ['停车费用', car.parkingPrice],
  ['加油费用', car.oilPrice],
  ['其他费用', car.otherPrice],
]
