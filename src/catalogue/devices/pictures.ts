/**
 * Where the app serves a picture of a device record. The records keep the paths that stored scenes and older releases
 * use: some begin with a slash, some lie in the editor's own folder, some on the static-file host.
 */
export const pictureAddress = (path: string) => (path.startsWith('/') ? path : `/${path}`)
