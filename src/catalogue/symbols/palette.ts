import { SYMBOL_GROUPS, type SymbolType } from './index.ts'
import type { DeviceType, PowerKind, SymbolRecord, SymbolRole } from './record.ts'
import { SUPPLIES } from './sources.ts'

/** What the picker shows of a kind and sends to the view when it is picked. */
export interface CatalogueItem {
  type: SymbolType
  title: string
  desc: string
  /** The symbol is part of a device, which its tag selects. */
  requiresDevice: boolean
  /** The symbol carries a tag that is asked for when it is placed. */
  requiresTag?: true
  deviceType?: DeviceType
  /** Where the tag decides which kind of device it joins. */
  allowedDeviceTypes?: readonly DeviceType[]
  symbolRole: SymbolRole
  defaultTagPrefix?: string
  originPower?: PowerKind
  previewImage: string
}

const FOLDER = '/pages/schema-editor/static/symbols/'

/** Where a symbol's picture lies. */
export const symbolPicture = (name: string) => `${FOLDER}${name}.png`

const previewOf = (type: SymbolType, { images, picker }: SymbolRecord) =>
  type === 'ImageSprite'
    ? '/pages/editor/static/sprites/picture.png'
    : symbolPicture(picker?.preview ?? images?.[0] ?? '')

function itemsOf(type: SymbolType, record: SymbolRecord): CatalogueItem[] {
  const { name, role, deviceType, deviceTypes, picker } = record
  if (type === 'power')
    return SUPPLIES.map(({ power, desc, preview }) => ({
      type,
      title: power,
      desc,
      requiresDevice: false,
      symbolRole: role,
      originPower: power,
      previewImage: symbolPicture(preview),
    }))
  if (!picker) return []
  return [
    {
      type,
      title: picker.title ?? name,
      desc: picker.desc,
      requiresDevice: Boolean(deviceType ?? deviceTypes),
      ...(picker.requiresTag && { requiresTag: true }),
      ...(deviceType && { deviceType }),
      ...(deviceTypes && { allowedDeviceTypes: deviceTypes }),
      symbolRole: role,
      ...(picker.prefix && { defaultTagPrefix: picker.prefix }),
      ...(type === 'pe_point' && { originPower: 'PE' }),
      previewImage: previewOf(type, record),
    },
  ]
}

/** The groups of the symbol picker. */
export const SchemaSymbolPalette = SYMBOL_GROUPS.map(({ key, title, symbols }) => ({
  key,
  title,
  items: Object.entries(symbols).flatMap(([type, record]) => itemsOf(type as SymbolType, record)),
}))

/** Everything that a user can place. */
export const SchemaSymbolCatalogue: readonly CatalogueItem[] = SchemaSymbolPalette.flatMap(({ items }) => items)

/** The entry of a kind; for sources the one of L. */
export const catalogueItem = (type: string) => SchemaSymbolCatalogue.find((item) => item.type === type)
