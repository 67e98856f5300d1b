/** Written when a film is made: the fingerprint of what it shows. */
const MADE = import.meta.glob<{ shows: string }>('./films/*.json', { eager: true, import: 'default' })

/**
 * Where the film that solves an exercise comes with the app; undefined when there is none. The address tells what the film
 * shows, so that a player never joins the parts of two films.
 */
export function filmOf(key: string): string | undefined {
  const film = MADE[`./films/${key}.json`]
  return film && `/films/${key}.mp4?${film.shows}`
}
