/*
 * Holds the named choices of parameters that take a number from a list, and looks them up by
 * parameter code. The lists are written as compact text, read once when the module loads, and kept
 * in one map that both lookups share. One lookup returns all choices of a parameter, which
 * parameters.ts attaches to its rows; the other turns a unit number into its label through the
 * list of 3405. A change to a list therefore reaches the parameter rows and the unit texts alike.
 */
import { type OptionList, readOptionLists } from '#drives/option-lists.ts'

/**
 * Each list starts with the codes it serves, parted by spaces, then gives its choices as number
 * and label, parted by semicolons. A label may hold commas or begin with a digit: in "1 1 x PT100"
 * the value is 1 and the label "1 x PT100". Values may be negative and may skip numbers, so a
 * choice must be found by its value and not by its place. Where a second text follows, it repeats
 * the same values in English, and both must change together. The numbers of 9902 also decide which
 * macros the keypad agrees to save.
 */
const LISTS: readonly OptionList[] = [
  [
    '1001',
    '0 未选择; 1 DI1; 2 DI1,2 两线控制; 3 DI1P,2P 三线控制; 4 DI1P,2P,3 三线控制; 5 DI1P,2P,3P 正反转; 6 DI6; 7 DI6,5 两线控制; 8 控制盘; 9 DI1F,2R 交变控制; 10 通讯',
    '0 NOT SEL; 1 DI1; 2 DI1,2; 3 DI1P,2P; 4 DI1P,2P,3; 5 DI1P,2P,3P; 6 DI6; 7 DI6,5; 8 KEYPAD; 9 DI1F,2R; 10 COMM',
  ],
  [
    '1002',
    '0 NOT SEL; 1 DI1; 2 DI1,2; 3 DI1P,2P; 4 DI1P,2P,3; 5 DI1P,2P,3P; 6 DI6; 7 DI6,5; 8 KEYPAD; 9 DI1F,2R; 10 COMM',
  ],
  ['1003', '1 正向; 2 反向; 3 双向', '1 FORWARD; 2 REVERSE; 3 REQUEST'],
  ['1101', '1 REF1 (Hz); 2 REF2 (%)'],
  [
    '1102',
    '-6 DI6(INV); -5 DI5(INV); -4 DI4(INV); -3 DI3(INV); -2 DI2(INV); -1 DI1(INV); 0 EXT1; 1 DI1; 2 DI2; 3 DI3; 4 DI4; 5 DI5; 6 DI6; 7 EXT2; 8 COMM',
  ],
  [
    '1103',
    '0 KEYPAD; 1 AI1; 2 AI2; 3 AI1/JOYST; 4 AI2/JOYST; 5 DI3U,4D(R); 6 DI3U,4D; 7 DI5U,6D; 8 COMM; 9 COMM+AI1; 10 COMM*AI1; 11 DI3U,4D(RNC); 12 DI3U,4D(NC); 13 DI5U,6D(NC); 14 AI1+AI2; 15 AI1*AI2; 16 AI1-AI2; 17 AI1/AI2; 20 KEYPAD(RNC); 21 KEYPAD(NC)',
  ],
  [
    '1106',
    '0 KEYPAD; 1 AI1; 2 AI2; 3 AI1/JOYST; 4 AI2/JOYST; 5 DI3U,4D(R); 6 DI3U,4D; 7 DI5U,6D; 8 COMM; 9 COMM+AI1; 10 COMM*AI1; 11 DI3U,4D(RNC); 12 DI3U,4D(NC); 13 DI5U,6D(NC); 14 AI1+AI2; 15 AI1*AI2; 16 AI1-AI2; 17 AI1/AI2; 19 PID1OUT; 20 KEYPAD(RNC); 21 KEYPAD(NC)',
  ],
  [
    '1401 1402 1403',
    '0 未选择; 1 准备好; 2 运行; 3 故障(-1); 4 故障; 5 报警; 8 监控器1高于高限; 9 监控器1低于低限; 10 监控器2高于高限; 11 监控器2低于低限; 12 监控器3高于高限; 13 监控器3低于低限; 15 故障（自动复位）; 16 故障/报警; 19 恒速; 27 电机过温; 28 电机堵转; 30 PID 睡眠; 31 PFC; 47 用户负载曲线',
    '0 NOT SEL; 1 READY; 2 RUN; 3 FAULT(-1); 4 FAULT; 5 ALARM; 8 SUPRV1 OVER; 9 SUPRV1 UNDER; 10 SUPRV2 OVER; 11 SUPRV2 UNDER; 12 SUPRV3 OVER; 13 SUPRV3 UNDER; 15 FAULT (RST); 16 FLT/ALARM; 19 CONST FREQ; 27 MOTOR TEMP; 28 STALL; 30 PID SLEEP; 31 PFC; 47 USER LOAD C',
  ],
  ['1601', '0 未选择; 1 DI1; 2 DI2; 3 DI3; 4 DI4; 5 DI5; 6 DI6; 7 通讯'],
  ['1602', '0 锁定; 1 打开; 2 不保存', '0 LOCKED; 1 OPEN; 2 NOT SAVED'],
  [
    '1604',
    '0 控制盘; 1 DI1; 2 DI2; 3 DI3; 4 DI4; 5 DI5; 6 DI6; 7 启动/停止; 8 通讯; -1 DI1（反）; -2 DI2（反）; -3 DI3（反）; -4 DI4（反）; -5 DI5（反）; -6 DI6（反）',
  ],
  ['1606', '0 未选择; 1 DI1; 2 DI2; 3 DI3; 4 DI4; 5 DI5; 6 DI6; 8 通讯'],
  ['1607', '0 完成; 1 保存', '0 DONE; 1 SAVE'],
  ['2005', '0 关闭; 1 激活', '0 DISABLE; 1 ENABLE'],
  ['2006', '0 关闭; 1 激活（限时）; 2 激活', '0 DISABLE; 1 ENABLE(TIME); 2 ENABLE'],
  ['2101', '1 自动; 2 直流磁化; 3 跟踪启动; 4 转矩提升; 5 跟踪+转矩提升; 8 标量跟踪启动'],
  ['2102', '1 自由停车; 2 斜坡停车', '1 COAST; 2 RAMP'],
  ['2108 2501', '0 关闭; 1 打开', '0 OFF; 1 ON'],
  [
    '2109 3003 3004',
    '0 未选择; 1 DI1; 2 DI2; 3 DI3; 4 DI4; 5 DI5; 6 DI6; -1 DI1（反）; -2 DI2（反）; -3 DI3（反）; -4 DI4（反）; -5 DI5（反）; -6 DI6（反）',
  ],
  ['3001', '0 未选择; 1 故障; 2 恒速7; 3 最后转速', '0 NOT SEL; 1 FAULT; 2 CONST SP 7; 3 LAST SPEED'],
  ['3002', '1 FAULT; 2 CONST SP 7; 3 LAST SPEED'],
  ['3005 3010', '0 未选择; 1 故障; 2 报警', '0 NOT SEL; 1 FAULT; 2 ALARM'],
  ['3017', '0 DISABLE; 1 ENABLE'],
  ['3018', '0 NOT SEL; 1 FAULT; 2 CONST SP 7'],
  ['3023 3024 3104 3105 3106 3107 3108', '0 禁止; 1 允许'],
  ['3404 3411 3418', '0 +3; 1 +3.1; 2 +3.14; 3 +3.142; 4 3; 5 3.1; 6 3.14; 7 3.142; 8 BAR; 9 DIRECT'],
  [
    '3405 3412 3419 4006 4106',
    '0 NOT SEL; 1 A; 2 V; 3 Hz; 4 %; 5 s; 6 h; 7 rpm; 8 kh; 9 °C; 10 lb ft; 11 mA; 12 mV; 13 kW; 14 W; 15 kWh; 16 °F; 17 hp; 18 MWh; 19 m/s; 20 m3/h; 21 dm3/s; 22 bar; 23 kPa; 24 GPM; 25 PSI; 26 CFM; 27 ft; 28 MGD; 29 inHg; 30 FPM; 31 kb/s; 32 kHz; 33 ohm; 34 ppm; 35 pps; 36 l/s; 37 l/min; 38 l/h; 39 m3/s; 40 m3/m; 41 kg/s; 42 kg/m; 43 kg/h; 44 mbar; 45 Pa; 46 GPS; 47 gal/s; 48 gal/m; 49 gal/h; 50 ft3/s; 51 ft3/m; 52 ft3/h; 53 lb/s; 54 lb/m; 55 lb/h; 56 FPS; 57 ft/s; 58 inH2O; 59 in wg; 60 ft wg; 61 lbsi; 62 ms; 63 Mrev; 64 d; 65 inWC; 66 m/min; 67 Nm; 117 %ref; 118 %act; 119 %dev; 120 %LD; 121 % SP; 122 %FBK; 123 Iout; 124 Vout; 125 Fout; 126 Tout; 127 Vdc',
  ],
  ['3501', '0 NONE; 1 1 x PT100; 2 2 x PT100; 3 3 x PT100; 4 PTC; 5 THERM(0); 6 THERM(1)'],
  ['3502', '1 AI1; 2 AI2; 3 DI1; 4 DI2; 5 DI3; 6 DI4; 7 DI5; 8 DI6'],
  ['3701', '0 未选择; 1 欠载; 2 过载; 3 过/欠载', '0 NOT SEL; 1 UNDERLOAD; 2 OVERLOAD; 3 BOTH'],
  ['3702', '1 故障; 2 报警', '1 FAULT; 2 ALARM'],
  ['4005 4105 8121', '0 NO; 1 YES'],
  [
    '4010 4110',
    '0 KEYPAD; 1 AI1; 2 AI2; 8 COMM; 9 COMM+AI1; 10 COMM*AI1; 11 DI3U,4D(RNC); 12 DI3U,4D(NC); 13 DI5U,6D(NC); 14 AI1+AI2; 15 AI1*AI2; 16 AI1-AI2; 17 AI1/AI2; 19 INTERNAL; 20 PID2 OUT',
  ],
  [
    '4014 4114',
    '1 ACT1; 2 ACT1-ACT2; 3 ACT1+ACT2; 4 ACT1*ACT2; 5 ACT1/ACT2; 6 MIN(ACT1,2); 7 MAX(ACT1,2); 8 SQRT(ACT1-ACT2); 9 SQA1+SQA2; 10 SQRT(ACT1); 11 COMM FBK 1; 12 COMM FBK 2; 13 AVE(ACT1,2)',
  ],
  ['4016 4017 4116 4117', '1 AI1; 2 AI2; 3 CURRENT; 4 TORQUE; 5 POWER; 6 COMM ACT 1; 7 COMM ACT 2'],
  [
    '4022 4122',
    '0 NOT SEL; 1 DI1; 2 DI2; 3 DI3; 4 DI4; 5 DI5; 6 DI6; 7 INTERNAL; -1 DI1(INV); -2 DI2(INV); -3 DI3(INV); -4 DI4(INV); -5 DI5(INV); -6 DI6(INV)',
  ],
  [
    '4027',
    '0 SET 1; 1 DI1; 2 DI2; 3 DI3; 4 DI4; 5 DI5; 6 DI6; 7 SET 2; -1 DI1(INV); -2 DI2(INV); -3 DI3(INV); -4 DI4(INV); -5 DI5(INV); -6 DI6(INV); 12 2-ZONE MIN; 13 2-ZONE MAX; 14 2-ZONE AVE',
  ],
  ['8120', '0 NOT SEL; 1 DI1; 2 DI2; 3 DI3; 4 DI4; 5 DI5; 6 DI6'],
  ['8123', '0 NOT SEL; 1 ACTIVE; 2 CYCLE SOFT START'],
  ['9802', '0 未选择; 1 标准 Modbus; 4 外部 FBA'],
  ['9901', '0 English; 1 中文; 2 한국어; 3 日本語', '0 ENGLISH; 1 CHINESE; 2 KOREAN; 3 JAPANESE'],
  [
    '9902',
    '1 ABB 标准宏; 2 三线宏; 3 交变宏; 4 电动电位器宏; 5 手动/自动宏; 6 PID 控制宏; 7 PFC 控制宏; 15 SPFC 控制宏',
    '1 ABB STANDARD; 2 3-WIRE; 3 ALTERNATE; 4 MOTOR POT; 5 HAND/AUTO; 6 PID CTRL; 7 PFC CTRL; 15 SPFC CTRL',
  ],
]

/**
 * The entry for 3405 must stay, because unitText relies on it without a check and would throw for
 * any unit other than 0. Unit 0 never reaches the list and gives an empty text instead of "NOT
 * SEL"; 4 gives "%", and a number between 67 and 117 isn't listed, so it gives an empty text too.
 */
const OPTIONS = readOptionLists(LISTS)

/**
 * Gives undefined for a code without a list, such as 1201, whose values are bounded by the minimum
 * and maximum in its row instead. The key is the code as text, all four digits, so callers mustn't
 * pass a number.
 */
export const optionsOf = (code: string) => OPTIONS.get(code)

/** What a value is shown in, by the number that the unit parameters hold. */
export const unitText = (unit: number) =>
  (unit && OPTIONS.get('3405')!.find(({ value }) => value === unit)?.label) || ''
