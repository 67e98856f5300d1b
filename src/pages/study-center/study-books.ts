import { staticUrl } from '#kit/cloud.ts'

const book = (id: number, title: string, desc: string) => ({
  id,
  title,
  desc,
  image: staticUrl(`icon/book-${id / 1000}.png`),
})

/** The books of the study centre, in their order on the shelf. */
export const StudyBookList = [
  book(1000, '基础电工知识', '电压，电流，低压系统等'),
  book(2000, '仪器仪表的使用', '万用表，摇表，钳形表等使用方法'),
  book(3000, '常用元器件介绍以及原理', '接触器，继电器，电动机等'),
  book(4000, '常用电路图接线', '点动自锁，正反转，星三角等'),
  book(5000, '玩转变频器', '变频器原理，参数设置，控制方法'),
  book(6000, '故障排查与电路设计', '电路故障诊断，工程实例分析'),
]
