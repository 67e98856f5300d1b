// Which rule checks an instruction in which dialect, and what every rule is handed. The rules themselves stand in the
// rows of the instruction catalogue.
import { byteAreaWidth } from '#plc/data-types.ts'
import type { PlcDialectProfile } from '#plc/dialects.ts'
import type { InstructionRule, ValidationContext } from '#plc/instructions/definition.ts'
import { instructionDefinitions } from '#plc/instructions/index.ts'
import { spanOf } from '#plc/references.ts'
import type { DeviceRef, EngineAction, EngineOperand } from '#plc/types.ts'
import { DIALECTS, type Dialect } from '#plc/types.ts'
import { boundOf, isWhole } from './checks.ts'
import { MESSAGES } from './messages.ts'

export interface InstructionValidator {
  type: string
  dialect: 'all' | Dialect | readonly Dialect[]
  validate: InstructionRule['validate']
}

export const instructionValidationRegistry = new Map<string, InstructionValidator>()

export function registerInstructionValidator(validator: InstructionValidator) {
  const dialects = validator.dialect === 'all' ? DIALECTS : [validator.dialect].flat()
  for (const dialect of dialects) {
    const key = `${validator.type}:${dialect}`
    if (instructionValidationRegistry.has(key)) {
      throw new Error(`[instruction-validation-registry] duplicate validator registration: ${key}`)
    }
    instructionValidationRegistry.set(key, validator)
  }
}
for (const [type, { rules }] of instructionDefinitions) {
  for (const { dialects, validate } of rules) registerInstructionValidator({ type, dialect: dialects, validate })
}

const getInstructionValidator = (type: string, dialect: string) =>
  instructionValidationRegistry.get(`${type}:${dialect}`)

/** Rungs, condition nodes, actions and branches share their ids. */
export function validateActionId(id: unknown, usedIds: Set<unknown>, path: string, errors: string[]) {
  if (id === undefined || id === null || id === '') errors.push(MESSAGES.noId.text({ path }))
  else if (usedIds.has(id)) errors.push(MESSAGES.repeatedId.text({ id: String(id) }))
  else usedIds.add(id)
}

/** The two checks that rules and condition trees share, bound to one program's list of errors. */
export function operandChecks(
  profile: PlcDialectProfile,
  errors: string[],
  deviceBounds: PlcDialectProfile['deviceBounds'] = profile.deviceBounds,
) {
  function validateDeviceRef(ref: DeviceRef | undefined, path: string) {
    const { area, index } = ref ?? { area: '', index: undefined }
    if (!isWhole(index, 0)) {
      errors.push(MESSAGES.badIndex.text({ path }))
      return
    }
    const bound = boundOf(deviceBounds, area)
    if (bound !== undefined && index > bound) errors.push(MESSAGES.aboveBound.text({ path, area, bound, index }))
  }

  function validateNumericOperand(operand: EngineOperand | undefined, path: string) {
    if (operand?.kind === 'device') {
      validateDeviceRef(operand.ref, `${path}.ref`)
      if (profile.dialect === 'siemens') validateNumericArea(operand.ref, path)
    } else if (operand?.kind === 'bitGroup' && profile.dialect !== 'siemens') {
      validateDeviceRef(operand.ref, `${path}.ref`)
      if (!isWhole(operand.nibbleCount, 1, 8)) errors.push(MESSAGES.nibbleCount.text({ path }))
    } else if (!Number.isFinite((operand as { value?: unknown } | undefined)?.value)) {
      errors.push(MESSAGES.notFinite.text({ path }))
    }
  }

  function validateNumericArea(ref: DeviceRef | undefined, path: string) {
    const areas = [...profile.wordAreas, 'T', 'C']
    const area = ref?.area ?? ''
    if (!areas.includes(area)) errors.push(MESSAGES.notNumericArea.text({ path, areas: areas.join('/'), area }))
  }

  return { validateDeviceRef, validateNumericOperand }
}

/** An instruction whose block doesn't fit its area would do nothing at all. */
function validateBlocks(
  action: EngineAction,
  path: string,
  { dialect, deviceBounds }: PlcDialectProfile,
  errors: string[],
) {
  for (const { key, span } of instructionDefinitions.get(action.type)!.params) {
    const { area, index } = (action[key] ?? {}) as Partial<DeviceRef>
    const bound = boundOf(deviceBounds, String(area))
    if (typeof span !== 'string' || bound === undefined || !isWhole(index, 0, bound)) continue
    const width = byteAreaWidth(String(area)) ?? (dialect === 'fx' && action.fxDouble ? 2 : 1)
    const last = index + width * spanOf(action, span, dialect) - 1
    if (last > bound) errors.push(MESSAGES.beyondArea.text({ path: `${path}.${key}`, area: String(area), index, last }))
  }
}

export function validateEngineAction(
  action: EngineAction,
  usedIds: Set<unknown>,
  errors: string[],
  path: string,
  profile: PlcDialectProfile,
  bitAreas: ReadonlySet<string>,
  deviceBounds: PlcDialectProfile['deviceBounds'],
) {
  validateActionId(action?.id, usedIds, path, errors)
  const validator = getInstructionValidator(action?.type, profile.dialect)
  if (!validator) {
    errors.push(MESSAGES.unknownAction.text({ path }))
    return
  }
  const context: ValidationContext = {
    dialect: profile.dialect,
    profile,
    bitAreas,
    deviceBounds,
    path,
    ...operandChecks(profile, errors, deviceBounds),
  }
  validator.validate(action, context, errors)
  validateBlocks(action, path, profile, errors)
}
