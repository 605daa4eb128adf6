// The crown that a learner's latest assessment has earned, and its drawing. It rewards practice and certifies nothing.

import {
  assessmentDomains,
  hasValidAnswers,
  isBand,
  type AssessmentDomainResult,
} from '../../core/learning/assessment_result';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import type { LearnerProfileReply } from './learner_profile';

/**
 * assessmentCrown fills it completely or returns null, so a holder of an award needs no further
 * checks. The tier is the index in crowns plus one, and crownSvg turns it back into that index.
 */
export interface CrownAward {
  /** 1 to 5. */
  tier: number;
  title: string;
  label: string;
  assessmentId: string;
  completedAt: string;
  description: string;
  notice: string;
}

type Point = readonly [x: number, y: number];

/**
 * All coordinates lie on the 140 by 100 viewBox that crownSvg sets, with x 70 as the middle. Paths
 * that name no fill of their own take the metal gradient from the group around them.
 */
interface Crown {
  title: string;
  gem: string;
  metal: readonly string[];
  /** The outline of the points, each of which carries a pearl. */
  body: string;
  pearls: readonly Point[];
  centreGem: string;
  /**
   * The y of two beads that stand at x 43 and 97. Without it the crown has the centre gem alone.
   */
  sideJewelHeight?: number;
  /** The high crowns have an arched cap, and with it an orb, wings and jewels on the band. */
  cap?: { colour: string; ribs: string; starSize: number };
  starsAround?: readonly Point[];
}

const OUTLINE = '#9c6a1f';
const PALE_GOLD = '#fff3c9';
/**
 * Paired by index with the metal of a crown, so a metal list needs exactly four colours, from the
 * top of the crown to its foot.
 */
const GRADIENT_STOPS = [0, 0.4, 0.75, 1];
const gold = ['#fff9cc', '#f6ce63', '#cc902a', '#ffe598'];
const silver = ['#fffef1', '#e6edf6', '#a9bdd5', '#fff5c8'];

const LARGE_DIAMOND = 'M70 55l10 11-10 11-10-11z';
/**
 * The left wing. capAndWings mirrors it for the right side, so a change here alters both.
 */
const WING = 'M27 78C12 76 2 64 3 45c6 2 10 5 13 10-1-7 0-13 3-19 7 5 11 11 13 19z';
/**
 * Drawn around the point 0,0, so that scaling leaves the centre where it is and the translation
 * alone decides the place.
 */
const STAR = 'M0-7l2 4.3 4.7.6-3.4 3.2.9 4.7L0 3.5l-4.2 2.3.9-4.7-3.4-3.2 4.7-.6z';

// prettier-ignore
const crowns: readonly Crown[] = [
  {
    title: '启程',
    gem: '#8bd7e8',
    metal: gold,
    body: 'M28 76 16 38l28 18 26-38 26 38 28-18-12 38q-42 12-84 0z',
    pearls: [[16, 36], [70, 15], [124, 36]],
    centreGem: 'M70 52l7 9-7 9-7-9z',
  },
  {
    title: '星辉',
    gem: '#438aeb',
    metal: gold,
    body: 'M26 76 14 37l21 16 6-29 18 23L70 13l11 34 18-23 6 29 21-16-12 39q-44 12-88 0z',
    pearls: [[13, 35], [41, 22], [70, 11], [99, 22], [127, 35]],
    centreGem: 'M70 50l8 10-8 10-8-10z',
    sideJewelHeight: 66,
  },
  {
    title: '银月',
    gem: '#3774dc',
    metal: silver,
    body: 'M26 76 12 32l22 18 5-30 20 24L70 8l11 36 20-24 5 30 22-18-14 44q-44 12-88 0z',
    pearls: [[12, 30], [39, 17], [70, 7], [101, 17], [128, 30]],
    centreGem: 'M70 40c6 9 10 14 10 20a10 10 0 0 1-20 0c0-6 4-11 10-20z',
    sideJewelHeight: 65,
  },
  {
    title: '金曜',
    gem: '#8460d3',
    metal: gold,
    body: 'M28 76 24 50l19 11 12-19 15 18 15-18 12 19 19-11-4 26q-42 12-84 0z',
    pearls: [[24, 48], [55, 40], [85, 40], [116, 48]],
    centreGem: LARGE_DIAMOND,
    sideJewelHeight: 70,
    cap: { colour: '#345898', ribs: 'M70 25v44M46 32c-7 10-8 22-6 36M94 32c7 10 8 22 6 36', starSize: 0.85 },
  },
  {
    title: '星河',
    gem: '#55e0ed',
    metal: gold,
    body: 'M28 76 24 48l17 12 9-20 10 17 10-21 10 21 10-17 9 20 17-12-4 28q-42 12-84 0z',
    pearls: [[24, 46], [50, 38], [70, 34], [90, 38], [116, 46]],
    centreGem: LARGE_DIAMOND,
    sideJewelHeight: 70,
    cap: {
      colour: '#193c89',
      ribs: 'M70 25v44M49 30c-9 11-11 24-8 38M91 30c9 11 11 24 8 38M59 26c-6 12-7 26-4 42M81 26c6 12 7 26 4 42',
      starSize: 1.3,
    },
    starsAround: [[12, 22], [32, 9], [108, 9], [128, 22]],
  },
];

/** A band counts only when repeated tasks have confirmed it. */
const corroboratedBand = (domain: AssessmentDomainResult | undefined): number =>
  hasValidAnswers(domain) && domain.evidenceStatus === 'repeated-task-evidence' && isBand(domain.practiceBand)
    ? domain.practiceBand
    : 0;

/** The learner is empty for the account's holder. A reply about somebody else gives no crown. */
export const assessmentCrown = (reply: LearnerProfileReply | undefined, learnerId: string): CrownAward | null => {
  // An empty learnerId is compared as "owner". A missing reply has no scope, matches neither form
  // and leaves false here, which the next line turns into null.
  const assessment = reply?.scope === (learnerId || 'owner') && reply.latestCompletedAssessment;
  // Date.parse gives NaN for a text that is no date, and for an empty one, so an award carries a
  // time that can be parsed.
  if (!assessment || !assessment.id || Number.isNaN(Date.parse(assessment.completedAt))) return null;
  const domains = assessmentDomains.map((name) => assessment.result.domains[name]);
  // Band 0 below still earns the first crown, so an assessment without a valid answer in any
  // domain has to be turned away here.
  if (!domains.some((domain) => hasValidAnswers(domain))) return null;

  // The weakest domain decides. With a lowest confirmed band of 2 the index is 2, the tier 3 and
  // the title 银月; a single domain without a confirmed band pulls the minimum to 0 and the tier to
  // 1. The lookup relies on bands staying within 0 to 4.
  const band = Math.min(...domains.map(corroboratedBand));
  const { title } = crowns[band]!;
  return {
    tier: band + 1,
    title,
    label: `${title}冠`,
    assessmentId: assessment.id,
    completedAt: assessment.completedAt,
    description: band === 0 ? '已完成测评并留下有效作答，点亮启程冠。' : '根据本次听力与阅读已复核的练习表现解锁。',
    notice: '练习成就皇冠，不代表正式英语能力等级。',
  };
};

const bead = ([x, y]: Point, radius: number) => html`<circle cx="${x}" cy="${y}" r="${radius}"/>`;

const star = ([x, y]: Point, size = 1) =>
  html`<path fill="${PALE_GOLD}" stroke-width="1.6" transform="translate(${x} ${y}) scale(${size})" d="${STAR}"/>`;

/**
 * The matrix maps x to 140 - x, so the wing that starts at 27 starts at 113 on the other side. The
 * ribs take the second gold colour whatever the metal of the crown.
 */
const capAndWings = ({ colour, ribs, starSize }: NonNullable<Crown['cap']>) => html`
  <path fill="${colour}" d="M31 70C25 42 45 24 70 24s45 18 39 46z"/>
  <path fill="none" stroke="${gold[1]}" stroke-width="4.5" d="${ribs}"/>
  ${bead([70, 20], 7)}${star([70, 11], starSize)}
  <path d="${WING}"/><path transform="matrix(-1 0 0 1 140 0)" d="${WING}"/>`;

/**
 * The middle bead sits 2 lower than the outer ones because the band sags towards its middle.
 */
const bandJewels = (gem: string) =>
  html`<g fill="${gem}" stroke-width="1.6">${bead([44, 86.5], 3)}${bead([70, 88.5], 3)}${bead([96, 86.5], 3)}</g>`;

/**
 * Later shapes cover earlier ones, so the order matters: the cap and wings lie behind the points,
 * and the band comes after the body to hide its lower edge. The jewels of the band must follow the
 * band itself.
 */
const crownParts = ({ cap, body, pearls, gem, centreGem, sideJewelHeight, starsAround }: Crown) => html`
  ${cap && capAndWings(cap)}
  <path d="${body}"/>
  <g fill="${PALE_GOLD}">${pearls.map((pearl) => bead(pearl, 5))}</g>
  <g fill="${gem}">
    <path d="${centreGem}"/>
    ${sideJewelHeight && [43, 97].map((x) => bead([x, sideJewelHeight], 4.5))}
  </g>
  <path d="M24 75q46 13 92 0v13q-46 13-92 0z"/>
  <path fill="none" stroke="${PALE_GOLD}" stroke-width="2.2" d="M30 80.5q40 10 80 0"/>
  ${cap && bandJewels(gem)}
  ${starsAround?.map((place) => star(place))}`;

const metalGradient = (id: string, { metal }: Crown): Markup => html`
  <linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1">
    ${metal.map((colour, index) => html`<stop offset="${GRADIENT_STOPS[index]}" stop-color="${colour}"/>`)}
  </linearGradient>`;

// Ids are shared by the whole page, and a gradient inside a hidden crown would leave the others unfilled.
let crownsDrawn = 0;

/**
 * A tier without a crown, such as 0 or 6, gives an empty string and uses up no gradient id. Each
 * drawing gets a new id, so drawing the same tier twice yields different markup.
 */
export const crownSvg = ({ tier, label }: { tier: number; label?: string }): MarkupValue => {
  const crown = crowns[tier - 1];
  if (!crown) return '';
  crownsDrawn += 1;
  const gradient = `bcn-crown-${crownsDrawn}`;
  return html`
    <svg class="v3-avatar-crown" data-crown-tier="${tier}" viewBox="0 0 140 100"
      role="img" aria-label="${label || '练习成就皇冠'}">
      <defs>${metalGradient(gradient, crown)}</defs>
      <g fill="url(#${gradient})" stroke="${OUTLINE}" stroke-width="2.8" stroke-linejoin="round" stroke-linecap="round">
        ${crownParts(crown)}
      </g>
    </svg>`;
};
