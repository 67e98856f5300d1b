import { catalogueItem } from '#catalogue/symbols/palette.ts'
import { uploadPicture } from '#pages/editing/works/own-pictures.ts'
import type { PackedWork } from '#pages/editing/works/work-saver.ts'
import { type Input, isRecord } from '#records/parse.ts'

/** The schematic as the cloud keeps it: with its own pictures there too, and a list of what stands on it. */
export async function packSchematic(drawn: string, sceneType: string): Promise<PackedWork> {
  const scene: unknown = JSON.parse(drawn)
  if (!isRecord(scene) || !Array.isArray(scene.symbols)) throw new Error('保存快照数据不完整')
  const symbols = scene.symbols.filter(isRecord)
  for (const symbol of symbols) if (symbol.symbolType === 'ImageSprite') await keepPicture(symbol)
  const counts = countSymbolsByType(symbols)
  return {
    config: JSON.stringify(scene, null, 2),
    sprites: JSON.stringify(counts),
    spriteCount: Object.values(counts).reduce((sum, { num }) => sum + num, 0),
    sceneType,
  }
}

/** Some scenes keep these fields in `data`, where they win. */
async function keepPicture(symbol: Input) {
  const data = isRecord(symbol.data) ? symbol.data : {}
  const kept = await uploadPicture({ ...symbol, ...data }, 'image-symbol')
  Object.assign(symbol, kept, { data: { ...data, ...kept } })
}

/** The first of each type lends it its name. Sources don't count. */
function countSymbolsByType(symbols: readonly Input[]): Record<string, { title: string; num: number }> {
  const counts = new Map<string, { title: string; num: number }>()
  for (const { symbolType: type, symbolRole, displayName, displayTag, tagName } of symbols) {
    if (typeof type !== 'string' || !type || symbolRole === 'origin') continue
    const title = String(displayName || displayTag || tagName || catalogueItem(type)?.title || type)
    const count = counts.get(type) ?? { title, num: 0 }
    counts.set(type, { ...count, num: count.num + 1 })
  }
  return Object.fromEntries(counts)
}
