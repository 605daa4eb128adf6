// The wording of the user agreement and the privacy policy. A change of wording needs a new `LEGAL_VERSION`.

import { html, type Markup } from '../core/markup';
import { settings } from '../core/settings';

/**
 * Printed under the title of both texts, so a change to either one gives both a new version.
 */
export const LEGAL_VERSION = '2026-11-18-draft145';

/**
 * The code tests only for `terms` and treats anything else as `privacy`. A third kind would get
 * the privacy title and text until `legalDocument` and `legalContent` both know it.
 */
export type LegalKind = 'terms' | 'privacy';

/** A text is a paragraph; markup stands as it is. */
type Section = [heading: string, ...body: (string | Markup)[]];

export const contactLink = (): Markup => html`<a href="mailto:${settings.contactEmail}">${settings.contactEmail}</a>`;

/**
 * The body is markup because it holds a link, so it has to bring its own paragraph element. As a
 * function it reads the settings when the page is drawn.
 */
const contactSection = (): Section => [
  '联系我们',
  html`<p>本应用由${settings.operator}提供。个人信息保护邮箱：${contactLink()}。你也可以通过“我的”页面的客服或反馈入口联系我们。</p>`,
];

const termsSections = (): Section[] => [
  [
    '账号与学习服务',
    '我们提供视频精听、文稿精读、词汇复习和学习记录等服务。账号只供你本人及账号下的学习者使用，不得转卖、出租或与他人共用。',
    '请妥善保管密码和短信验证码。发现账号被他人使用时，请尽快修改密码并告诉我们。',
  ],
  ['课程资源下载', '提供下载的课程，登录后可以保存到本机学习。可下载的内容、次数和有效期以页面显示为准。'],
  [
    '个人使用与文件管理',
    '课程的视频、音频和文稿归各自的权利人所有。保存的文件仅供个人学习，请勿公开传播或用于经营。',
    '应用内的缓存可以在“我的”页面查看和清理；已保存到系统文件夹的文件由你自行管理。',
  ],
  [
    '内容与服务的变化',
    '节目可能因授权到期或内容调整而更新、下架，功能也可能随版本变化。对你有重要影响的变化，我们会在应用内通知。',
    '测评与推荐只用来帮你挑选合适的学习材料，不是考试成绩，也不能作为能力证明。',
  ],
  [
    '注销账号与意见反馈',
    '你可以随时在“我的”页面申请注销账号。注销后，账号及其下所有学习者的记录将被删除，且无法恢复。',
    '对本协议或服务有疑问、建议，请通过客服入口或上面的邮箱告诉我们。',
  ],
];

/**
 * A service without a policy address is still listed, just without the link.
 */
const outsideService = (description: string, policyUrl: string): Markup => html`
  <li>
    ${description}
    ${policyUrl && html`<a href="${policyUrl}" target="_blank" rel="noopener noreferrer">查看其隐私政策</a>`}
  </li>`;

/**
 * The default is evaluated at each call, so the addresses are the ones in the settings at that
 * moment.
 */
const outsideServices = ({ smsAndStorage, pronunciation, assistant } = settings.providerPolicyUrls): Markup => html`
  <ul>
    ${outsideService('短信号码认证、存储与内容分发服务：处理手机号和网络请求，用于验证身份、传送课程。', smsAndStorage)}
    ${outsideService('发音测评服务：处理你提交测评的录音和对应的句子，用于给出评分。', pronunciation)}
    ${outsideService('AI 问答服务：处理你发送的问题和相关的课程片段，用于生成回答。', assistant)}
  </ul>`;

/**
 * The recording limits of 2 minutes, 8 MB and 100 MB are plain wording with no tie to a constant,
 * so a change of the real limits must be carried over by hand.
 */
const privacySections = (): Section[] => [
  [
    '我们处理哪些信息，为了什么',
    '手机号、密码和短信验证码用于注册、登录和找回账号；设备标识、名称和类型用于识别登录设备、保护账号安全。',
    '你填写的学习者资料，以及播放位置、收藏的词句、练习和测评结果，用于推荐内容，并让你在不同设备上接着学。你给客服的留言用于处理你的问题。',
  ],
  [
    '麦克风与录音',
    '只有在你主动开始录音时，应用才会使用麦克风；离开页面或切到后台，录音随即停止。只有你提交发音测评的录音才会上传评分。不授予麦克风权限，不影响看、听和阅读。',
  ],
  [
    '只保存在本机的录音',
    '你保存的录音按账号、学习者和课程分开存放在这台设备上，不会自行上传。每段最长 2 分钟、8 MB，合计不超过 100 MB；同一句再次保存，会替换原来的录音。',
  ],
  [
    '云同步、受保护的缓存与下载',
    '登录后，学习记录会同步到你的账号。为了播放流畅，部分课程会缓存在本机，仅供应用内播放，你可以随时清理。你主动下载的文件保存在设备上，不会随账号同步。',
  ],
  [
    '外部服务与系统能力',
    '下列功能由我们的服务器借助外部服务完成，只传送完成该功能所需的信息：',
    outsideServices(),
    '播放、文档阅读等其余组件在本机运行，朗读使用系统的语音能力。我们不申请通讯录、定位和读取短信的权限。',
  ],
  [
    '保存、删除与你的权利',
    '我们只在提供服务所需的期间保存你的信息，法律另有要求的除外。你可以在应用内查看、更正自己的资料，删除记录或注销账号，也可以在系统设置中撤回麦克风权限。需要帮助时，请写信给上面的邮箱。',
  ],
  [
    '未成年人',
    '未满 14 周岁的学习者，请在监护人同意并陪同下使用。监护人可以随时联系我们，查看、更正或删除孩子的信息。',
  ],
];

/**
 * The contact section must stay first, since both texts refer to the email address above. Strings
 * are wrapped in a paragraph and markup is left alone: the section on outside services, with a
 * string, a list and a string, becomes paragraph, list, paragraph.
 */
export const legalContent = (kind: LegalKind): Markup[] =>
  [contactSection(), ...(kind === 'terms' ? termsSections() : privacySections())].map(
    ([heading, ...body]) =>
      html`<h2>${heading}</h2>${body.map((part) => (typeof part === 'string' ? html`<p>${part}</p>` : part))}`,
  );
