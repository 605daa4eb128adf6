// The listening questions of bands 3 and 4. After a change of what is said, run `npm run content`.

import { awb, rms, slt, type ListeningItem } from './item';

/**
 * Puts twelve band 3 listening questions before twelve of band 4 in one flat array, so the band
 * field, not the nesting, tells the levels apart. Entries l4-01 to l4-12 repeat the ids and
 * wording of the first twelve in listeningBand4, so a change to one belongs in both, and joining
 * the lists would give those ids twice. The fitting answer comes first in each options list, with
 * no field to mark it. Some answers need a small step: in l3-06 the usual deadline is the end of
 * June, scholarships close a month earlier, hence the end of May.
 */
export const upperListening: readonly ListeningItem[] = [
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
    id: 'l4-01',
    band: 4,
    skill: 'inference',
    lines: [
      awb(
        'It would be tempting to credit the reform with the fall in unemployment, were it not for the awkward fact that neighboring regions, which adopted no such measures, saw an almost identical decline.',
      ),
    ],
    prompt: 'What does the speaker imply?',
    options: [
      'The reform may not have caused the fall.',
      'The reform also helped nearby regions.',
      'Unemployment did not really decline.',
      'Other regions should copy the reform.',
    ],
  },
  {
    id: 'l4-02',
    band: 4,
    skill: 'attitude',
    lines: [
      slt(
        "Far be it from me to question the committee's diligence. After all, it took them a mere four years and two hundred pages to conclude that further study is required.",
      ),
    ],
    prompt: "What is the speaker's attitude to the committee?",
    options: [
      'She is mocking its slow progress.',
      'She admires how thorough it was.',
      'She is surprised by its speed.',
      'She regrets having doubted it.',
    ],
  },
  {
    id: 'l4-03',
    band: 4,
    skill: 'gist',
    lines: [
      rms(
        'We congratulate ourselves on having abolished boredom, now that every idle moment can be filled. Yet it was precisely in those unpromising intervals that the mind, left to its own devices, used to stumble upon its better ideas.',
      ),
    ],
    prompt: "What is the speaker's main argument?",
    options: [
      'Constant distraction may cost us creativity.',
      'Modern devices have made us more bored.',
      'Good ideas come from sustained effort.',
      'Idle people seldom achieve anything.',
    ],
  },
  {
    id: 'l4-04',
    band: 4,
    skill: 'inference',
    lines: [
      slt("So you're backing the merger after all?"),
      awb("I wouldn't go that far. I've simply run out of alternatives that the board would be prepared to stomach."),
    ],
    prompt: "What is the man's position?",
    options: [
      'He accepts the merger reluctantly.',
      'He has become keen on the merger.',
      'He has a better plan for the board.',
      'He expects the board to reject it.',
    ],
  },
  {
    id: 'l4-05',
    band: 4,
    skill: 'reason',
    lines: [
      slt(
        'That the manuscript contains no reference to the earthquake has been taken as proof that it predates the disaster. But the author was writing to flatter a ruler, and had every incentive to leave out anything resembling divine displeasure.',
      ),
    ],
    prompt: 'Why does the speaker doubt the early date?',
    options: [
      'The omission may have been deliberate.',
      'The earthquake may never have happened.',
      'The ruler had the manuscript rewritten.',
      'The author mentions a later disaster.',
    ],
  },
  {
    id: 'l4-06',
    band: 4,
    skill: 'detail',
    lines: [
      rms(
        'Although the drug fell short of its primary goal of prolonging life, it did ease symptoms markedly, which is why regulators, having initially balked, have now granted approval, albeit only for patients who have exhausted other treatments.',
      ),
    ],
    prompt: 'Who may now be given the drug?',
    options: [
      'Those for whom other treatments failed',
      'Those whose lives it is likely to extend',
      'Those who have only mild symptoms',
      'Those who took part in the first trial',
    ],
  },
  {
    id: 'l4-07',
    band: 4,
    skill: 'attitude',
    lines: [
      awb(
        "I have no quarrel with the author's diagnosis; her account of how cities became unaffordable is as lucid as any I've read. It's when she turns to remedies that rigor gives way to wishful thinking.",
      ),
    ],
    prompt: 'How does the speaker judge the book?',
    options: [
      'Strong on causes, weak on solutions',
      'Weak on causes, strong on solutions',
      'Accurate, but difficult to follow',
      'Well argued, but too pessimistic',
    ],
  },
  {
    id: 'l4-08',
    band: 4,
    skill: 'gist',
    lines: [
      slt(
        'We tend to suppose that more efficient engines must curb our appetite for fuel. Historically, the reverse has often held: by making each journey cheaper, efficiency has encouraged so much additional travel as to swallow the savings whole.',
      ),
    ],
    prompt: 'What point is the speaker making?',
    options: [
      'Efficiency can raise total fuel use.',
      'Engines have barely improved.',
      'Cheap fuel discourages invention.',
      'Efficient travel has become costly.',
    ],
  },
  {
    id: 'l4-09',
    band: 4,
    skill: 'inference',
    lines: [
      slt('Would you recommend him for the post?'),
      awb(
        'He is unfailingly punctual, and I have never known his desk to be untidy. Beyond that, I would rather not be drawn.',
      ),
    ],
    prompt: 'What does the man imply about the candidate?',
    options: [
      'He lacks the qualities that really matter.',
      'He is ideal for such a demanding post.',
      'He is too fussy to work with others.',
      'He has only recently joined the team.',
    ],
  },
  {
    id: 'l4-10',
    band: 4,
    skill: 'attitude',
    lines: [
      slt(
        'The forecasters, having failed to foresee the last three recessions, now assure us that there will not be a fourth. I trust you will forgive me if I keep the champagne on ice.',
      ),
    ],
    prompt: 'How does the speaker regard the forecast?',
    options: ['With scepticism', 'With relief', 'With indifference', 'With admiration'],
  },
  {
    id: 'l4-11',
    band: 4,
    skill: 'reason',
    lines: [
      rms(
        'Paradoxically, decades of putting out every small blaze have left these forests more vulnerable. Undergrowth that would once have been cleared piecemeal has accumulated, so that any fire which does take hold is all but unstoppable.',
      ),
    ],
    prompt: 'Why are the fires now so severe?',
    options: [
      'Past protection has let fuel build up.',
      'Small fires are no longer put out.',
      'Too much undergrowth was cleared.',
      'Old trees have become less resistant.',
    ],
  },
  {
    id: 'l4-12',
    band: 4,
    skill: 'detail',
    lines: [
      awb(
        'While stopping short of finding the directors dishonest, the inquiry held that they had turned a blind eye to warnings which no prudent board could have afforded to dismiss.',
      ),
    ],
    prompt: 'What did the inquiry conclude about the directors?',
    options: [
      'They ignored clear signs of danger.',
      'They deliberately deceived investors.',
      'They were never told of the risks.',
      'They acted as any board would have.',
    ],
  },
];
