/** The drives whose keypad opens as a dialog of its own. Commands, events and requests follow from this list. */
export const DRIVE_BRANDS = ['acs510', 'v20', 'ms300', 'md200'] as const
export type DriveBrand = (typeof DRIVE_BRANDS)[number]

/** One entry of the same kind for each drive, under a name that holds its brand. */
export const forEachDrive = <Key extends string, Value>(
  key: (brand: DriveBrand) => Key,
  value: (brand: DriveBrand) => Value,
) => Object.fromEntries(DRIVE_BRANDS.map((brand) => [key(brand), value(brand)])) as Record<Key, Value>
