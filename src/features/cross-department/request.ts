import type { PelUser } from '@/features/pel/user'
import { useRecord } from '@/kit/reading/loaded'
import { useScreen } from '@/kit/screen/screen'
import { failureText } from '@/kit/sending/failureText'
import { useWrite } from '@/kit/sending/write'
import type { Lines } from '@/kit/showing/lines'
import { toast } from '@/kit/showing/messages'
import type { Reply } from '@/outside/backend'
import { readRequest } from './api'
import type { DispatchedCar, LentCarReturn } from './records'

/** A request by its number, read at once. */
export function useCrossRequest(id: string, asks: (user: PelUser) => object) {
  return useRecord(id && (() => readRequest(id, asks)), {
    failed: (reply) => failureText(reply, { refused: '数据获取失败！', failed: '数据接口异常！' }),
  })
}

/** What a car list hands to the entry of one car. */
export interface HandedCar {
  carInfo: DispatchedCar
  carType: string
}

/** Sends what was entered for one car of a request, and leads back to the request, which is read anew. */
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
