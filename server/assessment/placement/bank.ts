// The questions of the listening placement. After a change of what is said, run `npm run content`.

import { fileURLToPath } from 'node:url';
import type { ListeningLevel } from '../../../src/core/learning/placement_records';
import type { SkillId } from '../../../src/plans/personal/course_fit';
import { awb, rms, slt, type ListeningItem } from '../bank/item';

/**
 * Resolved against the address of this module, so the path stays the same whichever directory the
 * process is started from. `fileURLToPath` also decodes escaped characters, such as spaces in a
 * folder name. Nothing here checks that the folder exists.
 */
export const placementRecordingFolder = fileURLToPath(new URL('recordings', import.meta.url));

/**
 * A listening question graded by level and weighted skills instead of one band and one skill. In
 * both lists below the first option is the right one, so the stored order gives the answer away
 * and new questions must keep to it. A skill left out of `skillWeights` is one the question does
 * not weigh. The weights are not scaled to a common total: they add up to 5 in `core-1`, 4 in
 * `core-3` and 3 in `boundary-1`, so sums over different questions cannot be compared without
 * their totals.
 */
export interface PlacementItem extends Omit<ListeningItem, 'band' | 'skill'> {
  /** The lowest level at which a learner should answer it after one hearing. */
  level: ListeningLevel;
  /**
   * The value goes with the number of voices in `lines`: two in the everyday conversations, three
   * in the discussions, and one in the news items and talks. The core list has each format twice,
   * so exchanging a question for one of another format would upset that balance. The boundary list
   * has room for only one discussion and one talk.
   */
  format: '日常与社会对话' | '新闻与公共信息' | '多人讨论' | '科普与学术独白';
  skillWeights: Partial<Record<SkillId, number>>;
}

/** Every learner gets these questions, in this order. */
export const coreItems: readonly PlacementItem[] = [
  {
    id: 'core-1',
    level: 'A2',
    format: '日常与社会对话',
    skillWeights: { detail: 2, phoneticDecoding: 2, informationExtraction: 1 },
    lines: [
      slt('Hi, Tom. Do you want to go swimming on Saturday?'),
      rms('I work on Saturday. How about Sunday morning?'),
      slt('Sorry, I have a piano lesson in the morning. But I am free after lunch.'),
      rms('Great. See you at the pool at two.'),
    ],
    prompt: 'When will they go swimming?',
    options: ['On Sunday afternoon', 'On Sunday morning', 'On Saturday afternoon', 'On Saturday morning'],
  },
  {
    id: 'core-2',
    level: 'A2+',
    format: '新闻与公共信息',
    skillWeights: { informationExtraction: 2, phoneticDecoding: 2, accentRate: 1 },
    lines: [
      rms('Attention, please. The ten fifteen train to Lake Town is running twenty minutes late.'),
      rms('It will not leave from platform four today. Please cross the bridge and wait on platform six.'),
      rms('You do not need to change your ticket. Hot drinks are on sale near the main door.'),
    ],
    prompt: 'What should passengers for Lake Town do?',
    options: ['Go to another platform', 'Change their tickets', 'Wait near the main door', 'Stay on platform four'],
  },
  {
    id: 'core-3',
    level: 'B1',
    format: '科普与学术独白',
    skillWeights: { mainIdea: 3, detail: 1 },
    lines: [
      slt('Every autumn, squirrels hide thousands of nuts in the ground, so that they have food for the winter.'),
      slt('They have good memories, and they find most of them again. But some nuts are never collected.'),
      slt('In spring these begin to grow, often far from the parent tree, where there is more light.'),
      slt('In fact, many of the oak trees around us began as a meal that somebody forgot.'),
    ],
    prompt: 'What is the main point of the talk?',
    options: [
      'Squirrels help new trees to grow',
      'Squirrels often go hungry in winter',
      'Squirrels forget most of their food',
      'Squirrels damage young oak trees',
    ],
  },
  {
    id: 'core-4',
    level: 'B1',
    format: '多人讨论',
    skillWeights: { viewpointRelations: 2, mainIdea: 1, accentRate: 1 },
    lines: [
      slt('We need a goodbye present for Maria. I was thinking of a nice plant.'),
      rms("She is moving abroad, so she can't take it with her. What about dinner at a restaurant?"),
      awb('Her evenings are all full. But we have lots of pictures from our trips. We could make them into a book.'),
      rms('That would fit in her suitcase, at least.'),
      slt("Then let's do that. I will write a card to go with it."),
    ],
    prompt: 'What do they decide to give Maria?',
    options: [
      'A collection of photos',
      'A plant for her new home',
      'A meal in a restaurant',
      'A suitcase for her trip',
    ],
  },
  {
    id: 'core-5',
    level: 'B1+',
    format: '新闻与公共信息',
    skillWeights: { informationExtraction: 2, detail: 2, mainIdea: 1 },
    lines: [
      slt('A year after the city made its buses free, passenger numbers have risen by almost a third.'),
      slt('The council had hoped that the scheme would cut traffic, but the roads are about as busy as before.'),
      slt(
        'According to a survey, most of the new passengers used to walk or cycle, and only one in ten has given up driving.',
      ),
      slt('Although some drivers complain that the buses are too slow, the trial will continue until June.'),
    ],
    prompt: 'Why has traffic not fallen?',
    options: [
      'Few of the new passengers used to drive',
      'The extra buses have filled the roads',
      'Hardly anyone is using the free buses',
      'Many cyclists have started to drive',
    ],
  },
  {
    id: 'core-6',
    level: 'B2',
    format: '日常与社会对话',
    skillWeights: { phoneticDecoding: 2, viewpointRelations: 2, accentRate: 2 },
    lines: [
      slt('So, did you take the job in the end? I heard they offered you a fortune.'),
      awb("They did, and I'd have put up with the long journey for that. I even got on with the manager."),
      awb(
        "But then it came out that I'd be signing off other people's designs all day, instead of coming up with my own.",
      ),
      slt('Most people would call that a step up.'),
      awb("So my wife keeps telling me. Well, they're advertising it again, if you're interested."),
    ],
    prompt: 'What can we tell about the man?',
    options: [
      'He refused the job as it was not creative enough',
      'He refused the job because of the long journey',
      'He accepted the job because of the high salary',
      'He accepted the job in order to please his wife',
    ],
  },
  {
    id: 'core-7',
    level: 'B2+',
    format: '多人讨论',
    skillWeights: { viewpointRelations: 3, accentRate: 2, detail: 1 },
    lines: [
      rms('Output held steady throughout the four day week trial. To my mind, that settles it.'),
      awb('Hardly. Clients were left hanging every Friday, and sooner or later that will cost us.'),
      slt("A shared calendar would sort that out. And I'd be the last to want the old hours back."),
      slt('But the teams that took part put themselves forward, and they knew what was riding on the outcome.'),
      slt("Anyone can sprint for three months. I'd hesitate to build a company policy on it."),
      rms("So you're siding with him?"),
      slt('Not for his reasons.'),
    ],
    prompt: "What is the woman's position?",
    options: [
      'She likes the idea but doubts that the trial is typical',
      'She likes the idea but fears that clients will leave',
      'She opposes the idea because staff became exhausted',
      'She opposes the idea because only a few teams gained',
    ],
  },
  {
    id: 'core-8',
    level: 'C1',
    format: '科普与学术独白',
    skillWeights: { mainIdea: 2, informationExtraction: 1, phoneticDecoding: 1, accentRate: 2 },
    lines: [
      awb(
        'It is tempting to infer, from the bridges and temples still standing, that ancient builders possessed some wisdom that has since eluded us.',
      ),
      awb('And granted, certain of their mortars were remarkably resilient.'),
      awb(
        'Yet time is a ruthless editor. Whatever was shoddy collapsed centuries ago, and contemporary writers grumble endlessly about it doing so.',
      ),
      awb('We are, in effect, setting their masterpieces against our run of the mill, and then lamenting the decline.'),
      awb('Posterity, I dare say, will pay us the same unearned compliment.'),
    ],
    prompt: 'What does the speaker imply in his final remark?',
    options: [
      'Future generations will overrate how well we build',
      'Future generations will rediscover ancient methods',
      'Our finest buildings will not get the praise they merit',
      'Our ordinary buildings will outlast the ancient ones',
    ],
  },
];

/** For a learner between two levels: one question for each level but the lowest. */
export const boundaryItems: readonly PlacementItem[] = [
  {
    id: 'boundary-1',
    level: 'A2+',
    format: '日常与社会对话',
    skillWeights: { detail: 2, phoneticDecoding: 1 },
    lines: [
      slt('I bought this jacket yesterday. I love the colour, but it is too small.'),
      rms('I am sorry, the larger size is sold out. You can have your money back, or we can order one for Friday.'),
      slt("I don't need it until next week, so I am happy to wait."),
    ],
    prompt: 'What will the woman do?',
    options: ['Get a bigger jacket later', 'Take her money back', 'Choose another colour', 'Keep the small jacket'],
  },
  {
    id: 'boundary-2',
    level: 'B1',
    format: '新闻与公共信息',
    skillWeights: { informationExtraction: 2, detail: 1 },
    lines: [
      rms('The central library will be closed for repairs throughout March.'),
      rms('There is no need to return books during that time, and nobody will be charged for keeping them.'),
      rms("The children's story hour will move to the town hall, while computer classes will start again in April."),
    ],
    prompt: 'What will people still be able to do in March?',
    options: [
      'Take children to hear stories',
      'Attend their computer classes',
      'Study in the central library',
      'Pay charges at the town hall',
    ],
  },
  {
    id: 'boundary-3',
    level: 'B1+',
    format: '科普与学术独白',
    skillWeights: { mainIdea: 2, informationExtraction: 1 },
    lines: [
      slt(
        'In one experiment, half of the students read a text several times, while the others read it once and then tried to recall it.',
      ),
      slt('The first group felt more confident, and did slightly better five minutes later.'),
      slt('A week on, however, they had forgotten far more than those who had tested themselves.'),
    ],
    prompt: 'What did the experiment show?',
    options: [
      'Recalling a text makes the memory last longer',
      'Rereading a text makes the memory last longer',
      'Confident students remember more in the end',
      'Both methods work equally well after a week',
    ],
  },
  {
    id: 'boundary-4',
    level: 'B2',
    format: '日常与社会对话',
    skillWeights: { viewpointRelations: 2, phoneticDecoding: 1, accentRate: 1 },
    lines: [
      slt('What did you make of the film? The critics tore it apart.'),
      awb('I only went because my sister talked me into it, and I was all set to doze off.'),
      awb(
        "The plot doesn't hold water, I'll give them that. And yet two hours went by before I thought of looking at my watch.",
      ),
    ],
    prompt: 'How does the man feel about the film?',
    options: [
      'It held his attention in spite of its faults',
      'It was just as dull as he had expected',
      'Its story was better than the critics said',
      'It began well but went on for too long',
    ],
  },
  {
    id: 'boundary-5',
    level: 'B2+',
    format: '新闻与公共信息',
    skillWeights: { informationExtraction: 2, detail: 1, accentRate: 1 },
    lines: [
      rms(
        'Ministers have hailed a sharp drop in hospital waiting lists as proof that their reforms are bearing fruit.',
      ),
      rms(
        'Auditors stop short of disputing the figures, but note that patients awaiting a first scan are no longer included.',
      ),
      rms('Once that is allowed for, they say, the backlog has barely shifted, extra funding notwithstanding.'),
    ],
    prompt: 'What do the auditors suggest?',
    options: [
      'The drop is mostly due to a new way of counting',
      'The drop is mostly due to the additional money',
      'The published figures contain calculation errors',
      'The reforms have made first scans much quicker',
    ],
  },
  {
    id: 'boundary-6',
    level: 'C1',
    format: '多人讨论',
    skillWeights: { viewpointRelations: 2, mainIdea: 1, accentRate: 2 },
    lines: [
      rms("It's a monumental biography. She seems to have left no archive unvisited."),
      awb(
        'Nor, I fear, any of her notes unused. One emerges knowing what the poet had for breakfast, and none the wiser as to why he wrote.',
      ),
      slt("Surely there's something to be said for letting the record speak?"),
      awb('Oh, whoever eventually writes his life will be enormously in her debt.'),
    ],
    prompt: 'What does the last speaker think of the book?',
    options: [
      'It supplies raw material but offers little insight',
      'It is so complete that no other will be needed',
      'It borrows too heavily from earlier biographers',
      'It speculates too freely about the poet’s motives',
    ],
  },
];

/**
 * Eight core questions followed by six boundary ones, as the same objects and not copies. The
 * position says nothing about difficulty across the whole list: `core-8` at C1 is followed by
 * `boundary-1` at A2+. Levels are not evenly covered either, with one question at A2, three at B1
 * and two at each other level. The ids differ across both lists, and a new question needs one that
 * is unused in either, or a lookup by id in this joined list would become ambiguous.
 */
export const placementItems = [...coreItems, ...boundaryItems];
