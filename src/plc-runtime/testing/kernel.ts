import { platform } from '#plc-runtime/kernel-platform.ts'
import { PlcKernelWasm } from '#plc-runtime/plc-kernel-wasm.ts'

/** A loaded kernel, without its lines in the log. */
export async function testKernel(): Promise<PlcKernelWasm> {
  platform.log = () => {}
  const kernel = new PlcKernelWasm()
  await kernel.load('static/app/wasm/plc_kernel.wasm')
  return kernel
}
