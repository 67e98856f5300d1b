import { parseVersionReport, type UpdateReply, type VersionReport } from '#records/app-update.ts'
import type { Actions } from '#server/actions.ts'
import { type Release, readReleases } from '#server/releases.ts'

/** Also open to people who aren't signed in: an app that is too old may be unable to. */
export const appUpdate: Actions<'app-update'> = {
  async check(data, { settings }): Promise<UpdateReply> {
    const report = parseVersionReport(data)
    const { releases } = await readReleases(settings.releasesFile)
    return offer(report, report.installed ? releases : [])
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
      .filter((release) => installed.packageVersionCode >= release.minPackageVersionCode)
      .filter((release) => release.versionCode > than)
      .sort((one, other) => other.versionCode - one.versionCode)[0]
  const found = newest('native', installed.packageVersionCode) ?? newest('wgt', installed.resourceVersionCode)
  if (!found) return { ...NOTHING, versionCode: installed.resourceVersionCode }
  const { platform: _platform, minPackageVersionCode: _oldest, ...release } = found
  return { ...release, hasUpdate: true }
}
