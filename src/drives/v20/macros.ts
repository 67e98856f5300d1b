/**
 * Code, name and the values that choosing the macro writes. All else keeps its value, also what an earlier macro has set.
 * Signals are named by number: 722 the digital inputs, 755 the analog ones, 52 the status word, 1025 any fixed frequency.
 */
const TABLE = `
Cn001|BOP 为唯一控制源|P0700=1 P1000=1 P0731=52.2 P0732=52.3 P0771=21 P0810=0
Cn002|端子命令 + AI1 频率给定|P0700=2 P1000=2 P0701=1 P0702=12 P0703=9 P0704=10 P0771=21 P0731=52.2 P0732=52.3
Cn003|固定转速|P0700=2 P1000=3 P0701=1 P0702=15 P0703=16 P0704=17 P1016=1 P1020=722.1 P1021=722.2 P1022=722.3 P1001=10 P1002=15 P1003=25 P0771=21 P0731=52.2 P0732=52.3
Cn004|二进制模式固定转速|P0700=2 P1000=3 P0701=15 P0702=16 P0703=17 P0704=18 P1001=10 P1002=15 P1003=25 P1004=50 P1016=2 P1020=722 P1021=722.1 P1022=722.2 P1023=722.3 P0840=1025 P0771=21 P0731=52.2 P0732=52.3
Cn005|模拟量输入与固定频率|P0700=2 P1000=23 P0701=1 P0702=15 P0703=16 P0704=9 P1016=1 P1020=722.1 P1021=722.2 P1001=10 P1002=15 P1074=1025 P0771=21 P0731=52.2 P0732=52.3
Cn006|外部按钮控制|P0700=2 P1000=1 P0701=2 P0702=1 P0703=13 P0704=14 P0727=3 P0771=21 P0731=52.2 P0732=52.3 P1040=0 P1046=0.1 P1047=10 P1048=10
Cn007|外部按钮结合模拟量控制|P0700=2 P1000=2 P0701=1 P0702=2 P0703=12 P0704=9 P0727=2 P0771=21 P0731=52.2 P0732=52.3
Cn008|PID 控制与模拟量参考组合|P0700=2 P0701=1 P0703=9 P2200=1 P2253=755 P2264=755.1 P0756[1]=2 P0771=21 P0731=52.2 P0732=52.3
Cn009|PID 控制与固定值参考组合|P0700=2 P0701=1 P0702=15 P0703=16 P0704=17 P2200=1 P2201=10 P2202=20 P2203=50 P2216=1 P2220=722.1 P2221=722.2 P2222=722.3 P2253=2224 P2264=755.1
`

interface ConnectionMacro {
  name: string
  values: Readonly<Record<string, number>>
}

function read(line: string): [code: string, macro: ConnectionMacro] {
  const [code = '', name = '', values = ''] = line.split('|')
  const pairs = values.split(' ').map((pair) => pair.split('='))
  return [code, { name, values: Object.fromEntries(pairs.map(([parameter, value]) => [parameter, Number(value)])) }]
}

export const CONNECTION_MACROS: ReadonlyMap<string, ConnectionMacro> = new Map(TABLE.trim().split('\n').map(read))

/** Only the choice is kept: they preset nothing. */
export const APPLICATION_MACROS: Readonly<Record<string, string>> = {
  AP000: '出厂默认',
  AP010: '普通水泵',
  AP020: '普通风机',
  AP021: '压缩机',
  AP030: '传送带',
}
