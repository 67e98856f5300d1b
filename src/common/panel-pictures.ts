/** Where the pictures of all devices lie. The catalogue is large, so it comes when it is asked for. */
export async function panelPictures(): Promise<string[]> {
  const [{ panelImages }, { pictureAddress }] = await Promise.all([
    import('#catalogue/devices/image-table.ts'),
    import('#catalogue/devices/pictures.ts'),
  ])
  return [...panelImages].map(pictureAddress)
}
