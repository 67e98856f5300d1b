/** Who runs the service, as the build was told; the law wants it on the legal pages and in the app. */
const SETTINGS = {
  VITE_OPERATOR: '运营者',
  VITE_OPERATOR_ADDRESS: '地址',
  VITE_OPERATOR_CONTACT: '联系方式',
  VITE_RECORD_NUMBER: '备案号',
  VITE_DATA_PLACE: '信息存储地点',
} as const

type Settings = Partial<Record<keyof typeof SETTINGS, string | undefined>>

export const operatorRows = (settings: Settings): { title: string; text: string }[] =>
  Object.entries(SETTINGS).flatMap(([name, title]) => {
    const text = settings[name as keyof Settings]?.trim()
    return text ? [{ title, text }] : []
  })

/** What is still missing. */
export const missingOperatorSettings = (settings: Settings): string[] =>
  Object.keys(SETTINGS).filter((name) => !settings[name as keyof Settings]?.trim())

/** For the end of a legal page. */
export const operatorSection = (settings: Settings): string => {
  const rows = operatorRows(settings).map(({ title, text }) => `- **${title}**：${text}`)
  return rows.length > 0 ? `\n## 运营者信息\n\n${rows.join('\n')}\n` : ''
}
