import type { RunMode } from './coordinator.ts'

const isRunMode = (value: unknown): value is RunMode => value === 'guarded' || value === 'legacy'

/** The first of the places that names a way of running decides. */
export const chooseRunMode = (...places: unknown[]): RunMode => places.find(isRunMode) ?? 'guarded'
