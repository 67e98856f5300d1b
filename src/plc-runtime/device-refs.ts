import type { DeviceRef } from '#plc/types.ts'

/** The key of a device in everything that a scan reports: "Q3", "Y8", "VW10". */
export const formatDeviceRef = ({ area, index }: DeviceRef) => `${area.toUpperCase()}${index}`
