import type { Dialect } from '#plc/types.ts'
import { APP_KERNEL_PATH } from '#plc-runtime/kernel-files.ts'
import { platform } from '#plc-runtime/kernel-platform.ts'
import { PlcKernelWasm } from '#plc-runtime/plc-kernel-wasm.ts'

/** Types that run in a dialect although its editor doesn't offer them. */
export const HIDDEN: Readonly<Record<Dialect, string[]>> = {
  fx: ['coilRange', 'tonr', 'tof', 'tpr', 'tacr'],
  siemens: [],
  'inovance-h': ['coilRange'],
}

/** A loaded kernel, without its lines in the log. */
export async function testKernel(): Promise<PlcKernelWasm> {
  platform.log = () => {}
  const kernel = new PlcKernelWasm()
  await kernel.load(APP_KERNEL_PATH)
  return kernel
}
