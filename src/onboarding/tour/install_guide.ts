// How to install the app on an Android phone, in six steps with pictures.

import { html, type Markup, type MarkupValue } from '../../core/markup';
import { androidDownload, androidGuideDirectory, androidGuidePDF } from './addresses';

interface InstallGuideStep {
  title: string;
  paragraphs: string[];
  photos: [file: string, caption: string][];
}

const steps: InstallGuideStep[] = [
  {
    title: '在安卓浏览器打开官网',
    paragraphs: [
      '用手机浏览器打开官网的安卓下载页。从聊天软件点进来时，先选“在浏览器打开”，或复制网址再打开。',
      '核对网址、应用名称和当前版本，再点官方下载按钮。',
    ],
    photos: [['official.jpg', '安卓手机示意 · 官网下载页']],
  },
  {
    title: '确认下载，找到青梧学堂 APK',
    paragraphs: [
      '浏览器会询问是否下载，确认来源是刚才的官网。',
      '下载完成后，从通知、浏览器的下载列表或手机的文件管理里打开它。',
    ],
    photos: [['files.jpg', '安卓手机示意 · 文件管理中的安装包']],
  },
  {
    title: '系统要求时，允许本次安装来源',
    paragraphs: [
      '系统会问是否允许浏览器或文件管理安装应用。先核对名称，再打开开关。',
      '返回安装界面继续。装好以后可以把开关关上。',
    ],
    photos: [['allow.jpg', '安卓手机示意 · 允许安装来源']],
  },
  {
    title: '核对名称，点安装或更新',
    paragraphs: [
      '安装界面写着“青梧学堂”时再继续。第一次点安装，已有旧版点更新，原账号会保留。',
      '提示版本较低、签名冲突或被设备管理阻止时，请保留已装的应用并联系客服。',
    ],
    photos: [['install.jpg', '安卓手机示意 · 安装界面']],
  },
  {
    title: '红米实测 · 识别检测提示后继续更新',
    paragraphs: [
      '有的手机会提示缺少备案信息，并显示安全检测。',
      '先核对官网和安装包，官网公布了安装包的 SHA-256 校验值；确认一致后勾选知晓，再继续。',
      '系统明确说它是恶意应用时，请停止安装。',
    ],
    photos: [['redmi-update.jpg', '安卓手机示意 · 检测提示']],
  },
  {
    title: '看到安装成功，打开应用',
    paragraphs: ['安装完成后点打开，用已有账号登录。', '能看到首页和资源库，就说明安装和启动都正常。'],
    photos: [
      ['done.jpg', '安卓手机示意 · 安装完成'],
      ['welcome.jpg', '安卓手机示意 · 欢迎页'],
    ],
  },
];

export const NEW_WINDOW = html`target="_blank" rel="noopener noreferrer"`;

export const androidDownloadLink = (external: MarkupValue): Markup =>
  html`<a class="first-login-download" href="${androidDownload}" ${external}>打开官网安卓下载页</a>`;

/** To be called for every "error" event. A picture that cannot be loaded leaves only its caption, which then says so. */
export const answerLostPicture = ({ target: picture }: Event): void => {
  if (!(picture instanceof HTMLImageElement)) return;
  picture.nextElementSibling?.append('（图片暂时无法显示）');
  picture.remove();
};

interface InstallGuideOptions {
  /** Addresses by file name, for a page that carries the pictures itself. */
  images?: Readonly<Record<string, string>>;
  /** The attributes of a link to the official site. */
  external?: MarkupValue;
  /** The guide is shown inside the app, which has no second window for a document. */
  standalone?: boolean;
}

export const androidInstallMarkup = ({ images = {}, external, standalone = false }: InstallGuideOptions): Markup => {
  const figure = ([file, caption]: InstallGuideStep['photos'][number]) => html`
    <figure>
      <img src="${images[file] ?? `./${androidGuideDirectory}/${file}`}" alt="${caption}"
        loading="${standalone ? 'eager' : 'lazy'}">
      <figcaption>${caption}</figcaption>
    </figure>`;
  const section = ({ title, paragraphs, photos }: InstallGuideStep, position: number) => html`
    <section class="android-guide-step">
      <h2>${position + 1}. ${title}</h2>
      ${paragraphs.map((paragraph) => html`<p>${paragraph}</p>`)}
      <div class="android-guide-images">${photos.map(figure)}</div>
    </section>`;
  return html`
    <article class="android-install-guide">
      <h1 id="android-install-title">安卓下载安装图文说明</h1>
      <p class="android-guide-status">青梧学堂正式版正在审核中。为了不耽误大家学习，我们先开放抢先版，大家可以放心通过下方官方入口使用。</p>
      <p class="android-guide-links">
        ${androidDownloadLink(external)}
        ${!standalone && html`<a href="./${androidGuidePDF}" data-android-guide-pdf ${NEW_WINDOW}>保存图文手册 · PDF</a>`}
      </p>
      ${steps.map(section)}
    </article>`;
};
