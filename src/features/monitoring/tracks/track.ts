/*
 * Fetches the track and the parking stops of a car for a period, and passes on the trip that the
 * user picks. `search` checks the period before it starts a load, and `retry` repeats the latest
 * load. The points are shown as soon as they arrive, and the stops follow. `latest` decides which
 * load may still write its track.
 */
import { onScopeDispose, ref, shallowReactive } from 'vue'
import { publicFun } from '@/kit/publicFun'
import { useHandover } from '@/kit/screen/handover'
import { useScreen } from '@/kit/screen/screen'
import { toast } from '@/kit/showing/messages'
import type { ParkingPoint } from '../vehicles'
import { type CarSpan, fetchStops, fetchTrack } from './api'
import { type PathData, placed, type PlacedPoint, type TrackPoint, upToNow } from './records'

type State = 'unasked' | 'loading' | 'failed' | 'empty' | 'stopsFailed' | 'drawn'

/** Loads the track and the stops of a car. The previous track stays visible until the new one is loaded. */
export function useTrack() {
  const { isShown } = useScreen()
  let latest: CarSpan | undefined
  onScopeDispose(() => (latest = undefined))

  const track = shallowReactive({
    points: [] as PlacedPoint<TrackPoint>[],
    stops: [] as PlacedPoint<ParkingPoint>[],
    state: 'unasked' as State,
    search({ carid, startTime = '', endTime = '' }: CarSpan) {
      if (!publicFun.compareTime(startTime, endTime)) toast.failed('开始时间需前于结束时间！')
      else if (!publicFun.checkTimeInterval(startTime, endTime)) void load({ carid, startTime, endTime })
    },
    retry: () => void load({ ...latest }),
  })

  async function load(span: CarSpan) {
    latest = span
    track.state = 'loading'
    // Both requests start before the first `await`, so that they run at the same time.
    const [trail, parking] = [fetchTrack(span), fetchStops(span)]

    const found = await trail
    // Compares objects, not periods: each call of `load` gets a new object, so even a retry of the
    // same period replaces the earlier load. After the scope is disposed, `latest` is `undefined`
    // and the response is dropped.
    if (span !== latest) return
    if (!found.ok) return void (track.state = 'failed')
    track.points = placed(found.body, (point) => [point.longitude, point.latitude])
    track.stops = []
    track.state = track.points.length ? 'drawn' : 'empty'
    if (!track.points.length && isShown()) toast('未查询到轨迹信息！')

    const drawn = track.points
    const stops = await parking
    // While a newer load is waiting, the old points stay, so their stops may still be added. Once
    // it has set its own points, these stops belong to a replaced track.
    if (drawn !== track.points) return
    // A failure is reported only in the state `drawn`, so that it doesn't overwrite `empty` or the
    // `loading` of a newer load.
    if (stops.ok) track.stops = placed(stops.body, (stop) => [stop.i_longitude, stop.i_latitude])
    else if (track.state === 'drawn') track.state = 'stopsFailed'
  }

  return track
}

export type Track = ReturnType<typeof useTrack>

/** Calls `chosen` with the row that the user has selected in `orderPathList`. */
export function useChosenOuting(chosen: (outing: PathData) => void) {
  const text = ref('')
  useHandover({
    pickers: ['orderPathList'],
    fields: { 'info-pathData': text },
    answered() {
      chosen(upToNow(JSON.parse(text.value) as PathData))
      text.value = ''
    },
  })
}
