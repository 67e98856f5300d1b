// Every instruction type: where it may be used, which code runs it and which fields of the program it reads.
import * as arithmetic from './arithmetic'
import * as coils from './coils'
import * as counters from './counters'
import { noteOutput } from './double-coils'
import * as moves from './moves'
import { Action } from './program'
import * as pulses from './pulses'
import * as shifts from './shifts'
import { Dialect } from './state'
import * as steps from './steps'
import * as timers from './timers'

const F = Dialect.Fx
const S = Dialect.Siemens
const H = Dialect.Inovance

type Run = (action: Action, power: bool) => void

/** Which double words an instruction treats as real numbers. */
export enum Reals {
  None,
  /** All of them, when its data type says so. */
  ByDataType,
  Source,
}

export class Instruction {
  /** Fields of the operands. */
  target: string = 'target'
  left: string = ''
  right: string = ''
  extra: string = ''
  /** Fields of plain numbers, and what an absent one stands for. */
  amount: string = ''
  step: string = ''
  stepDefault: i32 = 0
  reals: Reals = Reals.None
  /** It has an operation: out, set or reset. */
  operates: bool = false
  /** What is done with it as the program loads; 0 for nothing. */
  plan: u32 = 0

  constructor(
    public name: string,
    public dialects: i32,
    public code: u32,
  ) {}

  on(target: string): this {
    this.target = target
    return this
  }

  from(left: string, right: string = '', extra: string = ''): this {
    this.left = left
    this.right = right
    this.extra = extra
    return this
  }

  by(amount: string, step: string = '', stepDefault: i32 = 0): this {
    this.amount = amount
    this.step = step
    this.stepDefault = stepDefault
    return this
  }

  real(reals: Reals): this {
    this.reals = reals
    return this
  }

  operated(): this {
    this.operates = true
    return this
  }

  planned(plan: (action: Action) => void): this {
    this.plan = plan.index
    return this
  }
}

export const INSTRUCTIONS: Instruction[] = []

function row(name: string, dialects: i32, run: Run): Instruction {
  const made = new Instruction(name, dialects, run.index)
  INSTRUCTIONS.push(made)
  return made
}

row('coil', F | S | H, coils.coil).operated().planned(noteOutput)
row('coilRange', F | S | H, coils.coilRange).on('start').by('length').operated()
row('sr', S, coils.setFirst).on('bit')
row('rs', S, coils.resetFirst).on('bit')

row('ton', F | S | H, timers.onDelay).on('timer').from('presetRef', 'preset').by('presetMs', 'timeBaseMs')
row('tonr', F | S | H, timers.retentive).on('timer').from('presetRef', 'preset').by('presetMs', 'timeBaseMs')
row('tof', F | S | H, timers.offDelay).on('timer').from('presetRef', 'preset').by('presetMs', 'timeBaseMs')
row('tpr', F | H, timers.fixedPulse).on('timer').from('presetRef', 'preset').by('presetMs', 'timeBaseMs')
row('tacr', F | H, timers.summed).on('timer').from('presetRef', 'preset', 'reset').by('presetMs', 'timeBaseMs')

row('ctu', F | S | H, counters.countUp).on('counter').from('preset', '', 'reset')
row('ctd', S, counters.countDown).on('counter').from('preset')
row('ctud', S, counters.countBoth).on('counter').from('preset')

row('mov', F | S | H, moves.move).from('source').planned(moves.planMove)
row('cml', F | H, moves.moveInverted).from('source')
row('inv', S, moves.moveInverted).from('source')
row('bmov', F | H, moves.moveBlock).from('source', 'count')
row('blkmov', S, moves.moveBlock).from('source', 'count')
row('fmov', F | H, moves.fill).from('source', 'count')
row('xch', F | H, moves.exchange).on('second').from('first')
row('swap', F | H, moves.swapBytes)
row('wsfl', F, moves.shiftWordsUp).from('source').by('length', 'shiftWords')
row('wsfr', F, moves.shiftWordsDown).from('source').by('length', 'shiftWords')
row('sft', F | S | H, moves.shiftBitsUp).on('start').from('input').by('length', 'shiftCount', 1)
row('sftr', F | H, moves.shiftBitsDown).on('start').from('input').by('length', 'shiftCount', 1)
row('cmp', F | H, moves.compareOut).from('left', 'right')
row('between', F | H, moves.zoneOut).from('lower', 'upper', 'value')

row('add', F | S | H, arithmetic.add).from('left', 'right').real(Reals.ByDataType)
row('sub', F | S | H, arithmetic.subtract).from('left', 'right').real(Reals.ByDataType)
row('mul', F | S | H, arithmetic.multiply).from('left', 'right').real(Reals.ByDataType)
row('div', F | S | H, arithmetic.divide).from('left', 'right').real(Reals.ByDataType)
row('mod', H, arithmetic.modulo).from('left', 'right')
row('min', H, arithmetic.smaller).from('left', 'right')
row('max', H, arithmetic.larger).from('left', 'right')
row('inc', F | S | H, arithmetic.increment)
row('dec', F | S | H, arithmetic.decrement)
row('neg', F | H, arithmetic.negate).from('source')
row('abs', H, arithmetic.absolute).from('source')
row('wand', F | H, arithmetic.wordAnd).from('left', 'right')
row('wor', F | H, arithmetic.wordOr).from('left', 'right')
row('wxor', F | H, arithmetic.wordXor).from('left', 'right')

row('bcd', F | H, arithmetic.toBcd).from('source')
row('bin', F | H, arithmetic.fromBcd).from('source')
row('ibcd', S, arithmetic.toBcd).from('source')
row('bcdi', S, arithmetic.fromBcd).from('source')
row('itd', S, moves.move).from('source')
row('dti', S, arithmetic.narrow).from('source')
row('round', S, arithmetic.roundReal).from('source').real(Reals.Source)
row('trunc', S, arithmetic.truncateReal).from('source').real(Reals.Source)

row('shl', S | H, shifts.shiftLeft).from('source').by('bits')
row('shr', S | H, shifts.shiftRight).from('source').by('bits')
row('srol', S, shifts.rotateLeft).from('source').by('bits')
row('sror', S, shifts.rotateRight).from('source').by('bits')
row('rol', F, shifts.rotateLeftCarry).by('bits')
row('ror', F, shifts.rotateRightCarry).by('bits')
row('sfl', F, shifts.shiftLeftCarry).by('bits')
row('sfr', F, shifts.shiftRightCarry).by('bits')

row('stepInit', F | S | H, steps.startSequence).planned(steps.planStart)
row('step', F | S | H, steps.leaveStep).on('next').from('current').by('priority').planned(steps.planTransition)
row('stepEnd', F | S | H, steps.endStep).planned(steps.planEnd)

row('plsy', F | H, pulses.pulseOutput).on('output').from('freq', 'pulses')
row('pls', S, pulses.pulseChannel).by('channel')
