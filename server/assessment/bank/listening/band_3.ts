// The listening questions of band 3: opinions and inference. After a change of what is said, run `npm run content`.

import { rms, slt, type ListeningItem } from '../item';

/**
 * Supplies listening items whose answers mostly have to be worked out from what is implied, as in
 * l3-15, where praising only the lunch means the training was of little use. The first option is
 * the right one in every item and nothing else records this, so sorting or rewording options must
 * leave it first. Figures in lines and options depend on each other: in l3-18 forty pounds halved
 * before March gives twenty, and in l3-06 a month before the end of June gives the end of May.
 * Prompts and options say "he" for `rms` and "she" for `slt`, so change them together.
 */
export const listeningBand3: readonly ListeningItem[] = [
  {
    id: 'l3-01',
    band: 3,
    skill: 'inference',
    lines: [
      slt('Are you coming to the concert tonight?'),
      rms("I'd love to, but my report is due first thing tomorrow, and I've barely written the introduction."),
    ],
    prompt: 'What will the man probably do tonight?',
    options: ['Work on his report', 'Go to the concert late', 'Hand in his report', 'Introduce the concert'],
  },
  {
    id: 'l3-02',
    band: 3,
    skill: 'gist',
    lines: [
      rms(
        'When the firm pulled down its office walls, managers expected staff to talk more. The space certainly looks friendlier, but people now hide behind headphones, and send messages to colleagues sitting right beside them.',
      ),
    ],
    prompt: 'What is the main point?',
    options: [
      'The change failed to get people talking.',
      'The office has become a friendlier place.',
      'The staff waste too much time chatting.',
      'The managers have banned headphones.',
    ],
  },
  {
    id: 'l3-03',
    band: 3,
    skill: 'attitude',
    lines: [
      rms('What did you make of her latest novel?'),
      slt(
        "Well, after all those glowing reviews, I was expecting something special. Let's just say I managed to finish it.",
      ),
    ],
    prompt: 'How does the woman feel about the novel?',
    options: ['Disappointed', 'Deeply moved', 'Pleasantly surprised', 'Confused'],
  },
  {
    id: 'l3-04',
    band: 3,
    skill: 'reason',
    lines: [
      slt(
        "People often assume that we moved the office to cut the rent. In fact, it costs slightly more. We simply couldn't attract young engineers to a place with no public transport.",
      ),
    ],
    prompt: 'Why did the company move?',
    options: ['To make hiring easier', 'To pay less rent', 'To get more space', 'To be near its customers'],
  },
  {
    id: 'l3-05',
    band: 3,
    skill: 'inference',
    lines: [
      slt(
        'If I had known the museum was closed on Mondays, I would have booked our flight home for Tuesday night instead of Monday night.',
      ),
    ],
    prompt: 'What can we tell about the speaker?',
    options: [
      'She will miss seeing the museum.',
      'She is flying home on Tuesday.',
      'She visited the museum on Monday.',
      'She has cancelled her flight.',
    ],
  },
  {
    id: 'l3-06',
    band: 3,
    skill: 'detail',
    lines: [
      rms(
        'Applications are normally accepted until the end of June. However, anyone who also wishes to be considered for a scholarship must apply a month earlier and include two references.',
      ),
    ],
    prompt: 'What must scholarship applicants do?',
    options: [
      'Apply by the end of May',
      'Apply by the end of July',
      'Send references in June',
      'Apply on two separate forms',
    ],
  },
  {
    id: 'l3-07',
    band: 3,
    skill: 'attitude',
    lines: [
      slt('We could launch next week if we skip the final tests.'),
      rms('We could. But the last time we cut corners, we spent three months apologizing to customers.'),
    ],
    prompt: 'What is the man suggesting?',
    options: [
      'They should finish the tests.',
      'They should launch next week.',
      'They should apologize now.',
      'They should wait three months.',
    ],
  },
  {
    id: 'l3-08',
    band: 3,
    skill: 'gist',
    lines: [
      slt(
        'Beginners tend to buy the best camera they can afford, hoping it will improve their pictures. They would get far more out of a basic model, and spending the difference on a few lessons.',
      ),
    ],
    prompt: 'What does the speaker recommend?',
    options: [
      'Paying for training rather than equipment',
      'Saving up for a more advanced camera',
      'Borrowing a camera before buying one',
      'Learning alone rather than in a class',
    ],
  },
  {
    id: 'l3-09',
    band: 3,
    skill: 'inference',
    lines: [
      rms('Could you give me a lift to the airport on Friday?'),
      slt('Any other week, I would be glad to. But the garage says the parts will not arrive until Monday.'),
    ],
    prompt: 'What does the woman mean?',
    options: [
      'Her car is being repaired.',
      'She is away until Monday.',
      'She has to work on Friday.',
      'Her flight has been delayed.',
    ],
  },
  {
    id: 'l3-10',
    band: 3,
    skill: 'attitude',
    lines: [
      slt('So, do you regret giving up the law to open a bakery?'),
      rms('I earn half as much, and I am up at four every morning. And I only wish I had done it sooner.'),
    ],
    prompt: 'How does the man feel about his decision?',
    options: ['Glad that he made it', 'Worried about money', 'Sorry that he rushed it', 'Too tired to continue'],
  },
  {
    id: 'l3-11',
    band: 3,
    skill: 'reason',
    lines: [
      rms(
        'The festival was widely reported to have been called off because of poor ticket sales. Actually, it had almost sold out. The owner of the land simply withdrew his permission at the last minute.',
      ),
    ],
    prompt: 'Why was the festival cancelled?',
    options: [
      'It lost the use of its site.',
      'It sold too few tickets.',
      'It received bad reports.',
      'It drew too large a crowd.',
    ],
  },
  {
    id: 'l3-12',
    band: 3,
    skill: 'detail',
    lines: [
      slt(
        'Staff may work from home on any day except Monday, provided their manager agrees. Those who joined less than six months ago, however, are expected in the office all week.',
      ),
    ],
    prompt: 'Who may be allowed to work from home?',
    options: [
      'A long-serving employee, on a Friday',
      'A long-serving employee, on a Monday',
      'A new employee, on a Friday',
      'A new employee, on a Monday',
    ],
  },
  {
    id: 'l3-13',
    band: 3,
    skill: 'inference',
    lines: [
      slt('Did you get a chance to look at my proposal?'),
      rms(
        "I did, and I've put a few comments in the margin. You might want to make yourself a strong coffee before you open it.",
      ),
    ],
    prompt: 'What does the man probably mean?',
    options: [
      'He has found a lot to criticize.',
      'He has not read it carefully yet.',
      'He is delighted with her work.',
      'He would like to discuss it in a cafe.',
    ],
  },
  {
    id: 'l3-14',
    band: 3,
    skill: 'gist',
    lines: [
      rms(
        "Everybody tells you to follow your passion. What they don't mention is that most people come to love a job after they have become good at it, not before. So begin by being patient.",
      ),
    ],
    prompt: 'What is the main point?',
    options: [
      'Enjoyment often follows skill.',
      'People should change jobs often.',
      'A career has to begin with passion.',
      'Patient people earn more money.',
    ],
  },
  {
    id: 'l3-15',
    band: 3,
    skill: 'attitude',
    lines: [rms('So, how was the training day?'), slt('Well, the lunch was excellent.')],
    prompt: 'How does the woman feel about the training?',
    options: ['It was of little use.', 'It taught her a lot.', 'It was far too short.', 'It went on over lunch.'],
  },
  {
    id: 'l3-16',
    band: 3,
    skill: 'reason',
    lines: [
      slt(
        'We closed our shop in the centre last spring. Sales had never been better, as it happens. But nearly all our customers had begun to order from home, and a shop window that nobody looks at is an expensive thing.',
      ),
    ],
    prompt: 'Why was the shop closed?',
    options: [
      'Most customers were buying online.',
      'The business was losing money.',
      'The owner had decided to retire.',
      'The building had been sold.',
    ],
  },
  {
    id: 'l3-17',
    band: 3,
    skill: 'inference',
    lines: [
      slt(
        'If only I had kept the receipt, they would have given me a new one on the spot. As it is, I have to wait until the company has looked into it.',
      ),
    ],
    prompt: 'What can we tell about the speaker?',
    options: [
      'She cannot prove when she bought it.',
      'She has already been given a new one.',
      'She was sent to a different shop.',
      'She has decided not to complain.',
    ],
  },
  {
    id: 'l3-18',
    band: 3,
    skill: 'detail',
    lines: [
      rms(
        'The course is free for residents of the city. Visitors pay forty pounds, unless they sign up before the first of March, in which case they pay half.',
      ),
    ],
    prompt: 'What does a visitor pay who signs up in February?',
    options: ['Twenty pounds', 'Forty pounds', 'Ten pounds', 'Nothing at all'],
  },
  {
    id: 'l3-19',
    band: 3,
    skill: 'attitude',
    lines: [
      slt('They want to replace the old oak in front of the school with a parking area.'),
      rms('Oh, I suppose the children can always learn about trees from a poster.'),
    ],
    prompt: 'What does the man think of the plan?',
    options: [
      'He disapproves of it.',
      'He finds it practical.',
      'He thinks it is too expensive.',
      'He wants to hear more about it.',
    ],
  },
  {
    id: 'l3-20',
    band: 3,
    skill: 'gist',
    lines: [
      slt(
        'When my phone broke, I expected the worst week of my life. For two days I kept reaching for it. By the end of the week I had read a whole novel, and I was almost sorry when the phone came back.',
      ),
    ],
    prompt: 'What is the main point?',
    options: [
      'She came to enjoy life without a phone.',
      'She could not manage without a phone.',
      'She was annoyed at how long it took.',
      'She has decided to buy a better phone.',
    ],
  },
  {
    id: 'l3-21',
    band: 3,
    skill: 'inference',
    lines: [
      rms('Excuse me, is this seat taken?'),
      slt("My husband has just gone to find out why the train isn't moving."),
    ],
    prompt: 'What does the woman mean?',
    options: [
      'The seat is not free.',
      'The train is about to leave.',
      'She would like some company.',
      'Her husband works on the train.',
    ],
  },
  {
    id: 'l3-22',
    band: 3,
    skill: 'inference',
    lines: [
      slt("You've been learning the violin for a year now. Is it still fun?"),
      rms('For me, yes. My neighbours have just moved to the country.'),
    ],
    prompt: 'What is the man joking about?',
    options: [
      'His playing is hard to listen to.',
      'His neighbours play better than he does.',
      'He would like to live in the country.',
      'He has stopped enjoying his lessons.',
    ],
  },
  {
    id: 'l3-23',
    band: 3,
    skill: 'reason',
    lines: [
      rms(
        'Since the town made its buses free, they have filled up, but the streets are as busy as ever. It seems that most of the new passengers used to walk or cycle.',
      ),
    ],
    prompt: 'Why has the traffic not become lighter?',
    options: [
      'Few of the new passengers had been drivers.',
      'The free buses do not run often enough.',
      'The town has put too many buses on the road.',
      'Drivers do not know that the buses are free.',
    ],
  },
  {
    id: 'l3-24',
    band: 3,
    skill: 'detail',
    lines: [
      slt(
        'Two bags may be taken into the cabin without charge, as long as one of them fits under the seat. Anything larger has to go in the hold, and that costs thirty euros each way.',
      ),
    ],
    prompt: 'What can a passenger take free of charge?',
    options: [
      'A small bag and a second one, both in the cabin',
      'A large suitcase, as long as it goes in the hold',
      'Two large suitcases, as long as both fit in the cabin',
      'A large suitcase on the way home only',
    ],
  },
];
