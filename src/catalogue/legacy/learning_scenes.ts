// The ways to learn a course, of which the chosen one decides how a card of the legacy library opens it.

export const LEARNING_SCENES = [
  { id: 'listen', label: '观看与字幕', detail: '字幕跟随视频显示，可随时进入逐句精听', action: '进入播放页' },
  { id: 'intensive', label: '逐句精听', detail: '听原句、核对文字与难句', action: '查看课程与练习' },
  { id: 'shadow', label: '单句跟读', detail: '进入跟读准备，手动开始录音', action: '准备跟读' },
] as const;

export const learningScene = (wanted: string | undefined) =>
  LEARNING_SCENES.find(({ id }) => id === wanted) ?? LEARNING_SCENES[1];
