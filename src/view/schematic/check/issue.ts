import type { DeviceType } from '#catalogue/symbols/record.ts'

/** What the checker found. The page lists the issues by category and sends one back when it is tapped. */
export interface CheckIssue {
  /** Counted from 1 within one check. */
  id: string
  severity: 'error' | 'warning' | 'info'
  category: string
  title: string
  detail: string
  suggestedAction?: string
  symbolId?: string
  deviceId?: string
  relatedSymbolIds?: string[]
  relatedDeviceIds?: string[]
  relatedLineIds?: readonly string[]
  actions: CheckAction[]
}

export interface CheckAction {
  /** The page itself asks for the new tag of "edit_tag". */
  type: 'focus' | 'edit_tag' | 'bind_to_device'
  label: string
  symbolId?: string
  deviceId?: string
  /** The contacts to bind, and the device to bind them to. */
  contactIds?: string[]
  tagName?: string
  deviceType?: DeviceType
}
