/**
 * Lists the parameter groups as plain data, each with a number and a name in both languages. The
 * position in the array is the keypad's order, so moving an entry changes what a user scrolls
 * through.
 */
export interface ParameterGroup {
  /**
   * Not an index: 99 comes first, then the numbers rise from 1 to 98. The same number is the key
   * in GROUP_HELP.
   */
  code: number
  /**
   * The Chinese name; the field without a suffix is not the English one.
   */
  name: string
  nameEn: string
}

/** In the order in which the keypad goes through them. */
export const GROUPS: readonly ParameterGroup[] = [
  { code: 99, name: '启动数据', nameEn: 'START-UP DATA' },
  { code: 1, name: '运行数据', nameEn: 'OPERATING DATA' },
  { code: 4, name: '故障记录', nameEn: 'FAULT HISTORY' },
  { code: 10, name: '输入指令', nameEn: 'START/STOP/DIR' },
  { code: 11, name: '给定选择', nameEn: 'REFERENCE SELECT' },
  { code: 12, name: '恒速运行', nameEn: 'CONSTANT SPEEDS' },
  { code: 13, name: '模拟输入', nameEn: 'ANALOG INPUTS' },
  { code: 14, name: '继电器输出', nameEn: 'RELAY OUTPUTS' },
  { code: 15, name: '模拟输出', nameEn: 'ANALOG OUTPUTS' },
  { code: 16, name: '系统控制', nameEn: 'SYSTEM CONTROLS' },
  { code: 20, name: '限幅', nameEn: 'LIMITS' },
  { code: 21, name: '启动/停止', nameEn: 'START/STOP' },
  { code: 22, name: '加速/减速', nameEn: 'ACCEL/DECEL' },
  { code: 25, name: '危险频率', nameEn: 'CRITICAL SPEEDS' },
  { code: 30, name: '故障功能', nameEn: 'FAULT FUNCTIONS' },
  { code: 31, name: '自动复位', nameEn: 'AUTOMATIC RESET' },
  { code: 32, name: '监控器', nameEn: 'SUPERVISION' },
  { code: 34, name: '控制盘显示', nameEn: 'PANEL DISPLAY' },
  { code: 35, name: '电机温度测量', nameEn: 'MOTOR TEMP MEAS' },
  { code: 37, name: '用户可调节负载曲线', nameEn: 'USER LOAD CURVE' },
  { code: 40, name: '过程 PID 设置 1', nameEn: 'PROCESS PID SET 1' },
  { code: 41, name: '过程 PID 设置 2', nameEn: 'PROCESS PID SET 2' },
  { code: 81, name: 'PFC 控制', nameEn: 'PFC CONTROL' },
  { code: 98, name: '可选件', nameEn: 'OPTIONS' },
]
