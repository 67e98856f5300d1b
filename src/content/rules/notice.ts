/** What somebody should know before relying on the rules. */
export const RULES_NOTICE = {
  heading: '核心口诀与重要声明',
  request: '使用前，请先读完这份声明。',
  parts: [
    {
      title: '这是什么',
      lines: ['这里把常考的知识点和答题技巧压缩成短句，方便记忆。它是提纲，不是教材。'],
    },
    {
      title: '请注意',
      mark: '通过考试，不等于会安全作业。',
      lines: ['低压电同样能致命。考完以后，请继续把正式教材学完，并在师傅带领下练习。'],
    },
    {
      title: '建议这样用',
      lines: [
        '**当提纲：** 先看短句，再到教材里弄清它为什么成立。',
        '**考前冲刺：** 最后几天每天过一遍，同时配合题库练习。',
      ],
    },
    {
      title: '它帮不了什么',
      lines: ['少见的考点和计算题，这里没有收全，要靠系统学习和多做题。判断题的规律只是提醒，先看内容，再下结论。'],
    },
  ],
} as const
