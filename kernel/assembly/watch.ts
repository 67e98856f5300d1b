// The word devices whose values every traced scan reports.
import { Area, areaOf } from './areas'
import { placedAt } from './devices'
import { Json, Kind } from './json-reader'
import * as json from './json-writer'

const MAX_WATCHED: i32 = 4096

@unmanaged
class Watched {
  area: usize
  index: i32
}

const SIZE = 8
const watched = heap.alloc(MAX_WATCHED * SIZE)
let count = 0

function watchedAt(place: i32): Watched {
  return changetype<Watched>(watched + place * SIZE)
}

export function clearWatched(): void {
  count = 0
}

/** References to areas that the dialect doesn't have are left out; their readers take an absent value as 0. */
export function watch(refs: Json): void {
  count = 0
  if (refs.kind != Kind.List) return
  for (let ref = refs.first; changetype<usize>(ref) < refs.end && count < MAX_WATCHED; ref = ref.next) {
    const area = areaOf(ref.get('area'))
    const index = ref.get('index').whole(-1)
    if (!area || !placedAt(area, index).exists) continue
    const entry = watchedAt(count++)
    entry.area = changetype<usize>(area)
    entry.index = index
  }
}

export function writeWatched(): void {
  json.key('watchedValues')
  json.openRecord()
  for (let place = 0; place < count; place++) {
    const entry = watchedAt(place)
    const area = changetype<Area>(entry.area)
    json.deviceKey(area.name, entry.index)
    placedAt(area, entry.index).writeNumber()
  }
  json.closeRecord()
}
