import { readFile } from 'node:fs/promises'
import { parseVersionReport, type UpdateReply, type VersionReport } from '#records/app-update.ts'
import type { Actions } from '#server/actions.ts'

/** One published package; the README tells how the file with them is kept. */
interface Release extends Omit<UpdateReply, 'hasUpdate' | 'mode'> {
  platform: 'ios' | 'android'
  mode: 'native' | 'wgt'
  /** For "wgt": the oldest installed package that these scripts run in. */
  minPackageVersionCode?: number
}

/** Also open to people who aren't signed in: an app that is too old may be unable to. */
export const appUpdate: Actions = {
  async check(data, { settings }): Promise<UpdateReply> {
    const { releasesFile } = settings
    const releases = releasesFile ? (JSON.parse(await readFile(releasesFile, 'utf8')) as Release[]) : []
    return offer(parseVersionReport(data), releases)
  },
}

const NOTHING: Omit<UpdateReply, 'versionCode'> = {
  mode: 'none',
  hasUpdate: false,
  versionName: '',
  packageUrl: '',
  forceUpdate: false,
  updateTitle: '',
  releaseNotes: '',
  packageHash: '',
  signature: '',
}

/** The newest package that fits and is newer than the installed one; a whole package goes before new scripts for the old. */
function offer(installed: VersionReport, releases: Release[]): UpdateReply {
  const newest = (mode: Release['mode'], than: number) =>
    releases
      .filter((release) => release.platform === installed.platform && release.mode === mode)
      .filter((release) => installed.packageVersionCode >= (release.minPackageVersionCode ?? 0))
      .filter((release) => release.versionCode > than)
      .sort((one, other) => other.versionCode - one.versionCode)[0]
  const found = newest('native', installed.packageVersionCode) ?? newest('wgt', installed.resourceVersionCode)
  if (!found) return { ...NOTHING, versionCode: installed.resourceVersionCode }
  const { platform: _platform, minPackageVersionCode: _oldest, ...release } = found
  return { ...NOTHING, ...release, hasUpdate: true }
}
