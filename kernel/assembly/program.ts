// The parts of a loaded program. All of them lie in the arena, so that a scan makes no garbage.
import { Device } from './devices'

export enum Logic {
  Series,
  Parallel,
  Open,
  Closed,
  Rising,
  Falling,
  Greater,
  GreaterEqual,
  Equal,
  Less,
  LessEqual,
  NotEqual,
  /** These three act on the power that arrives. */
  PowerRise,
  PowerFall,
  Invert,
}

/** What a program names by an id: the id as it was written, kept in the arena. */
@unmanaged
export class Part {
  id: usize
  idLength: i32
}

/** A node of a condition: power goes in at its left end and comes out at its right. */
@unmanaged
export class Node extends Part {
  kind: Logic
  powerIn: bool
  powerOut: bool
  wasOn: bool
  left: Device
  right: Device
  parent: Node | null
  first: Node | null
  next: Node | null
}

export enum Coil {
  Out,
  Set,
  Reset,
}

/** An instruction with its operands; which field of the program fills which place is written in `instructions.ts`. */
@unmanaged
export class Action extends Part {
  /** Where its code stands in the module's function table. */
  code: u32
  coil: Coil
  target: Device
  left: Device
  right: Device
  extra: Device
  amount: i32
  step: i32
  real: bool
  wasOn: bool
  pinWasOn: bool
  /** What the sequence keeps of a step that leads to another. */
  transition: usize
  /** The next move that reads the same place. */
  alike: Action | null
  /** The side inputs of a box: its reset or load pin, and the pin that counts down. */
  resetPin: Branch | null
  downPin: Branch | null
  next: Action | null

  get resetBySide(): bool {
    const pin = this.resetPin
    return pin ? pin.power : false
  }

  get downBySide(): bool {
    const pin = this.downPin
    return pin ? pin.power : false
  }

  /** Whether power has just come; to be asked once a scan. */
  rises(power: bool): bool {
    const rising = power && !this.wasOn
    this.wasOn = power
    return rising
  }
}

@unmanaged
export class Branch extends Part {
  sideInput: bool
  power: bool
  parent: Branch | null
  junction: Node | null
  condition: Node | null
  actions: Action | null
  /** The next one as listed, and the next one to run. */
  next: Branch | null
  then: Branch | null
}

@unmanaged
export class Rung extends Part {
  power: bool
  /** A branch rung starts at this node of an earlier rung, at its right or left end. */
  fromRight: bool
  from: Node | null
  condition: Node | null
  actions: Action | null
  branches: Branch | null
  /** The first output branch to run; the others follow by `then`. */
  firstBranch: Branch | null
  next: Rung | null
}

export let firstRung: Rung | null = null

export function setFirstRung(rung: Rung | null): void {
  firstRung = rung
}
