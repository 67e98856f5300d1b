/** The few colours of the app shell's pictures. */
export const COLORS = {
  blue: '#0D7CFF',
  deepBlue: '#0A5BC4',
  paleBlue: '#E7F1FF',
  ink: '#33445A',
  grey: '#8A95A5',
  line: '#C9D3E0',
  green: '#16A571',
  amber: '#F39A1D',
  red: '#E5484D',
}
