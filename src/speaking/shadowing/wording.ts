// Where the dialog's words differ between the learn page, which scores every take, and the source player.

export const NO_SCORE =
  '连续练习，不自动评分。默认只在本页回听；可在「我的配音作品」选择保留本轮录音到本机。结束后可选择单句，重新录音并主动提交测评。';

const PLAYER_PRIVACY = `${NO_SCORE} 暂停、退出或切换页面会关闭麦克风；原声和等待阶段不收音。`;

const onLearnPage = {
  replayStep: '回听录音',
  finish: '结束跟读并查看评分',
  practicePrivacy:
    '练习期间麦克风保持连接，仅在录音阶段收音；手动等待时不录音，等待超过 30 秒、暂停或退出即关闭。仅展示实际获得的评分；失败可重新练习。回听录音只在本次页面暂存。',
  reportTitle: '本次跟读报告',
  reportEnded: '分析已结束。未评分、静音和跳过的句子不计入平均分。',
  reportPrivacy: '原始录音仅在页面内暂存。离开会释放未完成的录音；已成功评分的记录沿用个人中心保存规则。',
};

const inSourcePlayer: typeof onLearnPage = {
  replayStep: '回听（可选）',
  finish: '结束练习 · 查看记录',
  practicePrivacy: PLAYER_PRIVACY,
  reportTitle: '本次跟读记录',
  reportEnded: '本轮没有提交评分。下方保留本次逐句练习状态，离开页面后录音会释放。',
  reportPrivacy: PLAYER_PRIVACY,
};

export const wordingFor = (inPlayer: boolean) => (inPlayer ? inSourcePlayer : onLearnPage);
