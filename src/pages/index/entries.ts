/*
 * Lists the home page's entries and banners as plain data and works out the address each entry
 * leads to. An entry gives a path, a scene type or both, and addressOf turns these into one
 * address. Banners carry their finished address themselves, or none.
 */
import { buildQueryUrl } from '#kit/pages.ts'

/** What the home page leads to. */
export interface Entry {
  type: string
  title: string
  /** A "|" marks where its line may break. */
  subTitle: string
  icon: string
  /**
   * Without a sceneType it is used as it stands, including a query such as "?dialect=fx". With
   * one, as for schematic, addressOf adds an empty id and the type. With no path, as for home, the
   * same query goes to "/pages/editor/index".
   */
  path?: string
  /** Kind of the blank panel or drawing that an editor opens with. */
  sceneType?: number
  badge?: string
}

/**
 * icon('jt') gives "/static/img/icon/icon-jt.png".
 */
const icon = (name: string) => `/static/img/icon/icon-${name}.png`

/**
 * "satisfies" checks each entry against Entry yet keeps the exact keys, so a misspelt ENTRIES.name
 * fails to compile.
 */
export const ENTRIES = {
  home: {
    type: 'jt',
    title: '家庭电路工坊',
    subTitle: '220V电路，自由|搭建|家庭用电场景',
    icon: icon('jt'),
    sceneType: 1,
  },
  industry: {
    type: 'gy',
    title: '工业电路工坊',
    subTitle: '380V电路，工业元件随心接',
    icon: icon('gy'),
    sceneType: 2,
  },
  exercises: {
    type: 'lx',
    title: '低压实操模拟',
    subTitle: '低压电工证|模拟实操',
    icon: icon('lx'),
    path: '/pages/practice/practice',
    badge: '新规',
  },
  works: {
    type: 'gd',
    title: '接线圈',
    subTitle: '用户|分享集，汲取|元件组合灵感',
    icon: icon('jxq'),
    path: '/pages/workssquare/works-square',
  },
  schematic: {
    type: 'schem',
    title: '原理图编辑器',
    subTitle: '从设计到验证，一步到位，画得出，更跑得通',
    icon: icon('schem'),
    path: '/pages/schema-editor/index',
    sceneType: 1,
    badge: 'NEW',
  },
  schematics: {
    type: 'schemlib',
    title: '原理图库',
    subTitle: '探索海量|优质原理图资源',
    icon: icon('yltk'),
    path: '/pages/workssquare/schema-square',
    badge: 'NEW',
  },
  siemens: {
    type: 'plc-siemens',
    title: '西门子风格',
    subTitle: 'S7 风格|梯形图编辑与仿真',
    icon: icon('s7'),
    path: '/pages/plc-editor/index?dialect=siemens',
  },
  fx: {
    type: 'plc-fx',
    title: '三菱风格',
    subTitle: 'FX 风格|梯形图编辑与仿真',
    icon: icon('fx'),
    path: '/pages/plc-editor/index?dialect=fx',
  },
  programs: {
    type: 'ladderlib',
    title: '梯形图库',
    subTitle: '浏览共享|梯形图资源',
    icon: icon('ladderlib'),
    path: '/pages/workssquare/ladder-logic-square',
    badge: 'NEW',
  },
} satisfies Record<string, Entry>

/** A scene type alone means the wiring editor. */
export const addressOf = ({ path, sceneType }: Entry): string =>
  path && !sceneType ? path : buildQueryUrl(path ?? '/pages/editor/index', { id: '', sceneType: sceneType ?? 1 })

/**
 * Unlike an Entry it has no sceneType, so a query has to be part of its path already.
 */
export interface Banner {
  /** Its path among the static files. */
  image: string
  label: string
  /** None: it plays the guide video. */
  path?: string
}

/**
 * The first has no path and so plays the video. The last builds the same address that addressOf
 * gives for the schematic entry; change both together.
 */
export const BANNERS: readonly Banner[] = [
  { image: 'banner/banner-video.png', label: '实物接线教学视频' },
  {
    image: 'banner/plc-banner2.jpg',
    label: 'PLC 编程仿真',
    path: '/pages/plc-editor/index?dialect=siemens',
  },
  {
    image: 'banner/banner-schema.png',
    label: '可运行原理图',
    path: buildQueryUrl('/pages/schema-editor/index', { id: '', sceneType: 1 }),
  },
]
