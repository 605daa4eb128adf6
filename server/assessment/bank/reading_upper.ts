// The reading questions of bands 3 and 4.

import type { ReadingItem } from './item';

/**
 * Gathers 24 items in one list, twelve of band 3 followed by twelve of band 4, so code that wants
 * one level has to select on the band field. The items carry the same ids and wording as the first
 * twelve of readingBand3 and of readingBand4, but are written out here as separate objects. A
 * wording change therefore has to be made in both places to stay in step, and joining this list
 * with those two would repeat ids such as r3-01. Each half has three inference items, one detail
 * item and two of each other skill. The supported option again comes first.
 */
export const upperReading: readonly ReadingItem[] = [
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
    passage:
      '"Of course I remembered," said Paul, glancing at the calendar. He slipped out through the back door and returned ten minutes later with flowers that still bore the petrol station\'s price tag.',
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
    id: 'r4-01',
    band: 4,
    skill: 'inference',
    passage:
      'Studies of successful founders invariably note their appetite for risk. What such studies cannot tell us, since the bankrupt are seldom invited to be interviewed, is whether that same appetite is any less common among those who failed.',
    prompt: 'What weakness of the studies is pointed out?',
    options: [
      'They look only at those who succeeded.',
      'They rely on founders telling the truth.',
      'They define risk far too narrowly.',
      'They confuse failure with bankruptcy.',
    ],
  },
  {
    id: 'r4-02',
    band: 4,
    skill: 'attitude',
    passage:
      "The minister's memoir is a triumph of selective recollection. Every success is recounted in loving detail, while the fiasco that ended his career is dispatched in a subordinate clause and attributed, with characteristic generosity, to his staff.",
    prompt: "What is the reviewer's tone?",
    options: ['Ironic and critical', 'Warm and admiring', 'Neutral and factual', 'Regretful and forgiving'],
  },
  {
    id: 'r4-03',
    band: 4,
    skill: 'vocabulary',
    passage:
      'Far from settling the dispute, the ruling was so equivocal that both parties emerged from the court claiming vindication, and their lawyers began preparing for the next round.',
    prompt: 'What does "equivocal" mean here?',
    options: [
      'Open to different readings',
      'Equally harsh on both sides',
      'Final and legally binding',
      'Unexpectedly generous',
    ],
  },
  {
    id: 'r4-04',
    band: 4,
    skill: 'gist',
    passage:
      'To preserve a historic quarter by forbidding all change is to misunderstand what made it worth preserving. Its charm is the residue of centuries of unplanned adaptation; arrest that process, and what remains is less a neighbourhood than an exhibit.',
    prompt: 'What does the writer argue?',
    options: [
      'Strict preservation can destroy what it values.',
      'Historic quarters should be run as museums.',
      'Unplanned building has ruined old districts.',
      'Old quarters have lost their charm to tourism.',
    ],
  },
  {
    id: 'r4-05',
    band: 4,
    skill: 'reason',
    passage:
      "Insurance presupposes a measure of ignorance. Were it possible to foretell precisely who would fall ill, the healthy would decline to pay and the rest would be priced out. Better prediction, ostensibly the industry's ambition, may thus prove its undoing.",
    prompt: 'Why might better prediction harm insurers?',
    options: [
      'Risk could no longer be shared among customers.',
      'Fewer people would go on to become seriously ill.',
      'The technology would be too costly to maintain.',
      'Customers would object to the loss of privacy.',
    ],
  },
  {
    id: 'r4-06',
    band: 4,
    skill: 'inference',
    passage:
      "Not until her rivals had independently arrived at the same result did the academy concede that Varga's proof, which it had twice declined to publish, might have been dismissed with undue haste.",
    prompt: 'What can be inferred about the academy?',
    options: [
      'It reconsidered only after others confirmed her result.',
      'It published the proof after she had corrected it twice.',
      'It suspected that she had copied the work of her rivals.',
      'It was quick to admit that it had treated her unfairly.',
    ],
  },
  {
    id: 'r4-07',
    band: 4,
    skill: 'detail',
    passage:
      "The theory's defenders point out that no observation has ever contradicted it. Its critics regard this as precisely the problem: a framework elastic enough to accommodate any conceivable outcome can hardly be said to have predicted the actual one.",
    prompt: 'What do the critics object to?',
    options: [
      'No result could ever count against the theory.',
      'Recent observations have disproved the theory.',
      'The theory is too rigid to explain new findings.',
      'Its defenders have concealed awkward evidence.',
    ],
  },
  {
    id: 'r4-08',
    band: 4,
    skill: 'gist',
    passage:
      'Transparency is routinely prescribed as a cure for mistrust. Yet officials who know that every remark will be published do not necessarily deliberate more honestly; they may merely relocate their candour to the corridor, leaving the record immaculate and uninformative.',
    prompt: 'What is the central claim?',
    options: [
      'Openness may push frank discussion out of sight.',
      'Published records make officials more truthful.',
      'Officials should be barred from informal talks.',
      'Public mistrust is caused by careless records.',
    ],
  },
  {
    id: 'r4-09',
    band: 4,
    skill: 'inference',
    passage:
      'Those who lament the decline of the language can cite distinguished predecessors in every century, each of whom located its golden age a generation or two before his own. Either the decay has been remarkably prolonged, or the fault lies in the ear of the listener.',
    prompt: 'What does the writer suggest?',
    options: [
      'The decline is probably imagined.',
      'The decline began centuries ago.',
      'Earlier critics were more perceptive.',
      'Each generation listens less carefully.',
    ],
  },
  {
    id: 'r4-10',
    band: 4,
    skill: 'vocabulary',
    passage:
      'His apology was perfunctory: two sentences, read from a card without a glance at the families, before he turned with evident relief to the quarterly results.',
    prompt: 'What does "perfunctory" mean here?',
    options: [
      'Made with little real care',
      'Prepared in great detail',
      'Delivered with deep emotion',
      'Offered earlier than expected',
    ],
  },
  {
    id: 'r4-11',
    band: 4,
    skill: 'attitude',
    passage:
      'One hesitates to call the new terminal a failure, since it accomplishes so completely what was evidently its purpose: no traveller can reach an aircraft without first being marched past every shop.',
    prompt: "What is the writer's view of the terminal?",
    options: [
      'It puts commerce before passengers.',
      'It is a model of efficient planning.',
      'It has failed to attract enough shops.',
      'It has been criticised too hastily.',
    ],
  },
  {
    id: 'r4-12',
    band: 4,
    skill: 'reason',
    passage:
      'The more dependable an automatic system becomes, the less occasion its operators have to exercise their own judgement. They are thus least practised at the very moment, rare but inevitable, when the machine defers to them.',
    prompt: 'Why can reliable automation be dangerous?',
    options: [
      'Human skills fade through lack of use.',
      'Operators overrule it far too readily.',
      'It breaks down more often as it ages.',
      'It refuses to hand control to people.',
    ],
  },
];
