import { type Input, text, wholeNumber } from './parse.ts'

/** What an installed app tells about itself when it asks for updates. */
export interface VersionReport {
  /** Not so in a browser, whose pages are always those of the server. */
  installed: boolean
  platform: 'ios' | 'android'
  packageVersionCode: number
  resourceVersionCode: number
}

const CODE = { min: 0, max: Number.MAX_SAFE_INTEGER, fallback: 0 }

export function parseVersionReport(input: Input): VersionReport {
  const packageVersionCode = wholeNumber(input, 'packageVersionCode', CODE)
  return {
    // Older apps don't say it; browsers have the newest one.
    installed: input.installed !== false,
    platform: text(input, 'platform', { max: 20 }) === 'ios' ? 'ios' : 'android',
    packageVersionCode,
    resourceVersionCode: wholeNumber(input, 'resourceVersionCode', { ...CODE, fallback: packageVersionCode }),
  }
}

/** A whole new package from the store ("native"), or new scripts and pages for the installed one ("wgt"). */
export interface UpdateReply {
  mode: 'none' | 'native' | 'wgt'
  hasUpdate: boolean
  versionCode: number
  versionName: string
  packageUrl: string
  forceUpdate: boolean
  updateTitle: string
  releaseNotes: string
  /** SHA-256 of the package, in hexadecimal digits. */
  packageHash: string
  /** Over `signedText`: ECDSA with P-256 and SHA-256, r and s in a row (as Web Crypto takes it), in base64. */
  signature: string
}

/** What the signature of a package covers; with the version in it, an old package can't be passed off as a new one. */
export const signedText = ({ packageHash, versionCode }: Pick<UpdateReply, 'packageHash' | 'versionCode'>) =>
  `${packageHash.toLowerCase()}:${versionCode}`
