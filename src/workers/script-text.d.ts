/** A script with all that it imports, as text. */
declare module '*?script' {
  const text: string
  export default text
}
