// The reading questions of band 3: opinions and inference.

import type { ReadingItem } from '../item';

/**
 * Supplies 24 fixed multiple-choice items, each pairing a short passage with one question and four
 * options. No field marks the answer: in every item the first option is the one the passage
 * supports, so reordering options loses the key. In r3-06, for example, faulty opened goods may be
 * exchanged or refunded, which makes the broken lamp, listed first, the right choice. Vocabulary
 * prompts quote a word that must stay in the passage, such as "deter" in r3-03. Skills are mixed
 * through the list: six inference items, two detail items and four of each other skill. The
 * readonly type stops changes to the array at compile time only.
 */
export const readingBand3: readonly ReadingItem[] = [
  {
    id: 'r3-01',
    band: 3,
    skill: 'gist',
    passage:
      'Working from home was expected to give people more free time. Many have indeed saved hours of travel, yet surveys suggest that most of those hours have simply been absorbed by longer working days.',
    prompt: 'What is the main idea?',
    options: [
      'The time saved often goes into more work.',
      'Home workers enjoy much more leisure.',
      'Most people miss travelling to work.',
      'Surveys exaggerate working hours.',
    ],
  },
  {
    id: 'r3-02',
    band: 3,
    skill: 'inference',
    passage:
      'Maria read the email twice, closed her laptop and took the bottle she had been saving out of the fridge. Then she rang her parents. "You had better start looking at flights for my graduation," she said.',
    prompt: 'What did the email most likely say?',
    options: [
      'She had passed her final exams.',
      'Her flight had been confirmed.',
      'Her ceremony had been cancelled.',
      'Her parents were coming to stay.',
    ],
  },
  {
    id: 'r3-03',
    band: 3,
    skill: 'vocabulary',
    passage:
      'The council had hoped that higher parking fees would deter drivers from entering the centre. Instead, they kept coming and merely complained more loudly.',
    prompt: 'Which word is closest to "deter"?',
    options: ['Discourage', 'Excuse', 'Protect', 'Distinguish'],
  },
  {
    id: 'r3-04',
    band: 3,
    skill: 'reason',
    passage:
      'Wolves were returned to the valley to control the deer. Unexpectedly, the river banks also became firmer: as the deer began to avoid open ground, young trees survived there, and their roots held the soil in place.',
    prompt: 'Why did the river banks become firmer?',
    options: [
      'Fewer young trees were being eaten.',
      'The wolves kept people off the banks.',
      'Workers planted trees along the river.',
      'The river was carrying less water.',
    ],
  },
  {
    id: 'r3-05',
    band: 3,
    skill: 'attitude',
    passage:
      "The new phone has a superb screen, and its battery easily lasts two days. Whether these modest advances on last year's model justify paying nearly twice as much is another matter.",
    prompt: 'What does the writer think of the phone?',
    options: [
      'It is good but probably overpriced.',
      'It is worse than the older model.',
      'It is well worth the extra money.',
      'It is let down by its battery.',
    ],
  },
  {
    id: 'r3-06',
    band: 3,
    skill: 'detail',
    passage:
      'Unopened goods may be returned within thirty days for a full refund. Opened goods can only be exchanged, unless they are faulty, in which case the buyer may choose either option.',
    prompt: 'Who can get their money back?',
    options: [
      'Someone who opened a lamp and found it broken',
      'Someone who opened a lamp and disliked it',
      'Someone with a lamp unopened for two months',
      'Someone who used a lamp and found a cheaper one',
    ],
  },
  {
    id: 'r3-07',
    band: 3,
    skill: 'inference',
    passage:
      "Unlike his earlier films, which critics adored and audiences ignored, the director's latest work has filled cinemas for weeks. He says he has stopped reading the reviews.",
    prompt: 'What is true of his earlier films?',
    options: [
      'They were praised but sold few tickets.',
      'They were popular but badly reviewed.',
      'They were never shown in cinemas.',
      'They were overlooked by the critics.',
    ],
  },
  {
    id: 'r3-08',
    band: 3,
    skill: 'gist',
    passage:
      'It is often said that children learn languages faster than adults. In fact, adults usually progress more quickly at first. Children overtake them only after years of daily contact, which few adults ever get.',
    prompt: "What is the writer's purpose?",
    options: [
      'To question a common belief',
      'To explain a teaching method',
      'To urge parents to start early',
      'To compare several languages',
    ],
  },
  {
    id: 'r3-09',
    band: 3,
    skill: 'inference',
    passage: `"Of course I remembered," said Paul, glancing at the calendar. He slipped out through the back door and returned ten minutes later with flowers that still bore the petrol station's price tag.`,
    prompt: 'What can we tell about Paul?',
    options: [
      'He had forgotten a special day.',
      'He had planned a big surprise.',
      'He needed fuel for a long trip.',
      'He had ordered the flowers early.',
    ],
  },
  {
    id: 'r3-10',
    band: 3,
    skill: 'vocabulary',
    passage:
      'Water is so scarce on the island that hotels have it shipped in, and guests are asked to limit their showers to three minutes.',
    prompt: 'Which phrase is closest to "scarce"?',
    options: ['In short supply', 'Of poor quality', 'Unsafe to drink', 'Slow to heat'],
  },
  {
    id: 'r3-11',
    band: 3,
    skill: 'reason',
    passage:
      'A nursery began fining parents who collected their children late, only to find that lateness increased. Parents who had once felt guilty about keeping staff waiting now saw the delay as a service they had paid for.',
    prompt: 'Why did more parents come late?',
    options: [
      'The fine took away their sense of guilt.',
      'The fine was never actually collected.',
      'They had to work longer to pay the fine.',
      'The staff had offered to stay on longer.',
    ],
  },
  {
    id: 'r3-12',
    band: 3,
    skill: 'attitude',
    passage:
      'I had braced myself for yet another dull local museum and allowed it twenty minutes. Three hours later, an attendant had to remind me that they were closing.',
    prompt: 'How did the writer feel about the museum?',
    options: ['Unexpectedly absorbed', 'Predictably bored', 'Unfairly hurried', 'Hopelessly lost'],
  },
  {
    id: 'r3-13',
    band: 3,
    skill: 'gist',
    passage:
      'Supermarkets place bread and milk at the back of the shop. Customers who come for nothing else must walk past hundreds of other products, and few reach the till with only what they came for.',
    prompt: 'What is the main idea?',
    options: [
      'Shop layouts lead people to buy more.',
      'Customers often forget what they need.',
      'Bread and milk keep best at the back.',
      'Large shops are tiring to walk through.',
    ],
  },
  {
    id: 'r3-14',
    band: 3,
    skill: 'inference',
    passage: '"Take your time," said the examiner, looking at her watch for the third time in a minute.',
    prompt: 'What can we tell about the examiner?',
    options: [
      'She was growing impatient.',
      'She wanted to give extra time.',
      'She thought her watch was wrong.',
      'She was pleased with the answers.',
    ],
  },
  {
    id: 'r3-15',
    band: 3,
    skill: 'vocabulary',
    passage:
      'The two sisters look so alike that even their teachers mix them up, but their characters could hardly be more distinct.',
    prompt: 'Which word is closest to "distinct"?',
    options: ['Different', 'Charming', 'Complicated', 'Familiar'],
  },
  {
    id: 'r3-16',
    band: 3,
    skill: 'reason',
    passage:
      'When the town replaced its old street lamps with brighter ones, the number of reported crimes rose. The police were not surprised: now that people could see what was going on, they called more often.',
    prompt: 'Why did the number of reported crimes rise?',
    options: [
      'More of the crimes were noticed.',
      'Criminals preferred the new light.',
      'The police patrolled less often.',
      'More people went out at night.',
    ],
  },
  {
    id: 'r3-17',
    band: 3,
    skill: 'attitude',
    passage: `The hotel's website promises "a view of the sea". I found it on the second day, by standing on a chair in the bathroom.`,
    prompt: 'What does the writer think of the promise?',
    options: ['It was hardly honest.', 'It was fully kept.', 'It was easy to overlook.', 'It was meant for children.'],
  },
  {
    id: 'r3-18',
    band: 3,
    skill: 'detail',
    passage:
      'Volunteers must be at least eighteen, except in the kitchen, where those over sixteen may help if an adult relative is working on the same shift.',
    prompt: 'Who may volunteer?',
    options: [
      'A girl of seventeen who cooks beside her aunt',
      'A girl of seventeen who works alone in the garden',
      'A boy of fifteen who cooks beside his father',
      'A boy of seventeen whose mother stays at home',
    ],
  },
  {
    id: 'r3-19',
    band: 3,
    skill: 'inference',
    passage:
      'The band has promised that this really will be its last tour. Fans who still have their tickets from the previous three farewell tours have taken the news calmly.',
    prompt: 'What can we tell about these fans?',
    options: [
      'They doubt that the band will stop.',
      'They are upset to lose the band.',
      'They have been refused a refund.',
      'They no longer like the music.',
    ],
  },
  {
    id: 'r3-20',
    band: 3,
    skill: 'gist',
    passage:
      'We are told to drink eight glasses of water a day, yet nobody can say where the figure came from. Food provides much of what we need, and for a healthy adult thirst is a perfectly good guide to the rest.',
    prompt: "What is the writer's purpose?",
    options: [
      'To show that a rule has little basis',
      'To warn against drinking tap water',
      'To explain why people feel thirsty',
      'To recommend eating less food',
    ],
  },
  {
    id: 'r3-21',
    band: 3,
    skill: 'inference',
    passage:
      "Before the interview, Daniel had found out the names of the manager's dogs. By the end of it they had spoken of little else, and he started work on Monday.",
    prompt: 'What can we tell about Daniel?',
    options: [
      'His preparation helped him to get the job.',
      'He was hired to look after the dogs.',
      'He had worked for the manager before.',
      'He was asked about his experience.',
    ],
  },
  {
    id: 'r3-22',
    band: 3,
    skill: 'vocabulary',
    passage: 'The work was so tedious that she invented little games to keep herself awake.',
    prompt: 'Which word is closest to "tedious"?',
    options: ['Boring', 'Dangerous', 'Urgent', 'Complicated'],
  },
  {
    id: 'r3-23',
    band: 3,
    skill: 'reason',
    passage:
      'Farmers used to clear every weed from between the rows. Many now leave some of them standing. The insects that live there eat more pests than any spray would kill, and they cost nothing.',
    prompt: 'Why do farmers leave some weeds?',
    options: [
      'They shelter useful insects.',
      'They can be sold as food.',
      'They keep the soil from drying out.',
      'They are too expensive to remove.',
    ],
  },
  {
    id: 'r3-24',
    band: 3,
    skill: 'attitude',
    passage:
      'I have nothing against cooking programmes. I simply wonder how many of those who watch them for three hours a night then put a frozen pizza in the oven.',
    prompt: 'What does the writer suggest about such viewers?',
    options: [
      'They would rather watch than cook.',
      'They soon learn to cook well.',
      'They dislike what is being cooked.',
      'They have too little time to eat.',
    ],
  },
];
