// The markup of the learners space: the list of profiles, and the cards of the one that is selected.

import type { Course } from '../../catalogue/course';
import { html, type Markup } from '../../core/markup';
import { isText } from '../../core/values/outside';
import { v3Frame } from '../../core/shell/frame';
import type { Learner } from '../profile/learner_profile';
import { profileFields } from '../profile/profile_form';
import { quizView } from './basic_assessment';
import { ownerLink } from './owner_link';

/**
 * Two fields are all the select of materials needs, so a list of whole courses also fits this
 * type.
 */
export type Material = Pick<Course, 'id' | 'title'>;

/**
 * The box is drawn empty and the profile cards come from `learnersScreen`. The link stays outside
 * the box, so it does not depend on which profile is selected; its empty learner leads to the
 * account holder's own profile.
 */
export const learnerSpaceView = (): Markup =>
  v3Frame(
    '我的学习者',
    html`<div class="v3-learner-space" data-v3-learners></div>${ownerLink('profile', '', '原账号记录与权益 ›')}`,
  );

/**
 * For a learner who is not selected the comparison gives false, which relies on the template
 * drawing nothing for false.
 */
const learnerOption = ({ id, name, kind }: Learner, selected: string) =>
  html`<option value="${id}" ${id === selected && 'selected'}>${name} · ${kind === 'child' ? '孩子' : '自己'}</option>`;

/**
 * When `selected` matches no learner, no option carries the mark and the browser shows the first
 * one, the prompt with the empty value. The form for a new profile stays folded below the select.
 */
const profilesCard = (learners: Learner[], selected: string) => html`
  <section>
    <h2>学习者档案</h2>
    <label class="v3-field">
      <span>当前档案</span>
      <select data-learner-select>
        <option value="">请选择学习者</option>
        ${learners.map((learner) => learnerOption(learner, selected))}
      </select>
    </label>
    <details class="v3-fold-line">
      <summary>添加学习者</summary>
      <form data-learner-form>
        <label class="v3-field">
          <span>档案类型</span>
          <select name="kind"><option value="self">自己</option><option value="child">孩子</option></select>
        </label>
        ${profileFields()}
        <p>每份档案的记录单独保存；添加档案不会共享任何学习数据。</p>
        <button type="submit" class="v3-primary">保存档案</button>
      </form>
    </details>
  </section>`;

/**
 * The two links differ in the learner they carry: the first opens the home page as this profile,
 * the second passes an empty one and so returns to the account holder.
 */
const spaceCard = ({ id, name }: Learner) => html`
  <section>
    <h2>${name}的学习空间</h2>
    <p>进入后，播放进度、测评、词句复习、跟读记录与计划均单独保存。</p>
    <div class="v3-learner-actions">
      ${ownerLink('home', id, '进入这个学习空间 →')}
      ${ownerLink('profile', '', '查看原账号记录')}
    </div>
  </section>`;

/**
 * The list of past attempts starts with a loading line in its own element, so it can be filled
 * later without redrawing the quiz.
 */
const assessmentCard = ({ id }: Learner) => html`
  <section>
    <h2>测评与历史</h2>
    <div data-learner-quiz>${quizView(undefined, id)}</div>
    <details class="v3-fold-line">
      <summary>本学习者的测评历史</summary>
      <div data-learner-attempts><p>正在读取…</p></div>
    </details>
  </section>`;

/**
 * Neither the fields nor the buttons name the profile, so the markup alone does not tell whose
 * note is being written. The textarea, the sync line and the conflict box start empty. `maxlength`
 * limits what is typed, not a value that a script sets.
 */
const notesCard = (materials: readonly Material[]) => html`
  <section>
    <h2>独立学习笔记</h2>
    <p>这里的测评和笔记属于当前档案。进入对应学习空间后可继续精听和复习；旧账号记录保留在原处。</p>
    <label class="v3-field">
      <span>素材</span>
      <select data-learner-material>
        ${materials.map(({ id, title }) => html`<option value="${id}">${title}</option>`)}
      </select>
    </label>
    <label class="v3-field">
      <span>本期笔记</span>
      <textarea maxlength="1500" rows="5" data-learner-note></textarea>
    </label>
    <div class="v3-learner-actions">
      <button type="button" class="v3-secondary" data-learner-action="saveNote">保存笔记</button>
      <button type="button" class="v3-secondary" data-learner-action="syncNotes">重新同步</button>
    </div>
    <p role="status" data-learner-sync></p>
    <div data-learner-conflicts></div>
  </section>`;

export const learnersScreen = (learners: Learner[], selected: string, materials: readonly Material[]): Markup => {
  // An empty `selected`, or an id that is not in the list, finds nobody and leads to the hint
  // instead of the cards.
  const learner = learners.find(({ id }) => id === selected);
  const cards = learner
    ? [spaceCard(learner), assessmentCard(learner), notesCard(materials)]
    : html`<p>添加或选择档案后开始测评。不会把旧账号记录自动归给孩子。</p>`;
  // The status line and the profile card are drawn in both cases, so a first profile can be added
  // while the list is still empty.
  return html`<p role="status" data-learner-status></p>${profilesCard(learners, selected)}${cards}`;
};

/** The learner's own space writes to the same journal, where not every value is a text. */
const versionText = (value: unknown = ''): string => (isText(value) ? value : JSON.stringify(value));

/**
 * Both buttons carry the journal key as their value, which ties a click to its conflict when
 * several are listed. A version that is undefined is drawn as an empty text, null reads "null",
 * and an object such as {a: 1} is shown as its JSON.
 */
export const noteConflict = ({ key, local, remote }: { key: string; local: unknown; remote: unknown }): Markup => html`
  <article class="v3-cloud-conflict">
    <h3>这条笔记有两份修改</h3>
    <p>本机：${versionText(local)}</p>
    <p>云端：${versionText(remote)}</p>
    <div>
      <button type="button" data-learner-action="keepLocal" value="${key}">保留本机并同步</button>
      <button type="button" data-learner-action="takeRemote" value="${key}">采用云端</button>
    </div>
  </article>`;
