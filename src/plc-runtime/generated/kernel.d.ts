/** The compiled PLC kernel in pieces, to be joined in their order; written by the build. */
export const EmbeddedKernelBase64: readonly string[]
