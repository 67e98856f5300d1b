import type { WorkSource } from './work.ts'

/** In the order in which the squares show them. */
export const WORK_SOURCES: readonly WorkSource[] = [
  {
    key: 'direct',
    title: '电动机自锁控制',
    description: '合上断路器 QF，按绿色按钮：接触器吸合并自锁，电动机转动；按红色按钮停止。',
    circuit: 'direct',
  },
  {
    key: 'reversing',
    title: '电动机正反转',
    description: '合上断路器，按绿色按钮正转，先停再按黑色按钮反转。看两个接触器怎样互锁。',
    isHot: true,
    circuit: 'reversing',
  },
  {
    key: 'starDelta',
    title: '星三角降压启动',
    description: '合上断路器，按绿色按钮：先星形启动，时间继电器到时后换成三角形运行。',
    circuit: 'starDelta',
  },
  {
    key: 'flat',
    title: '家庭配电箱',
    description: '依次合上总开关和各分路断路器，再按两个墙壁开关：灯亮，插座有电。',
    isHot: true,
    circuit: 'flat',
  },
]
