// What a question to the administrator can be about, in the order of the form's list.

export const supportCategories = {
  account: '账号问题',
  learning: '学习计划',
  course: '课程内容',
  technical: '使用故障',
  other: '其他问题',
};

export const FIRST_CATEGORY: keyof typeof supportCategories = 'learning';

export const SUBJECT_LENGTH = 80;
export const BODY_LENGTH = 2000;
