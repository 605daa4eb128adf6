// The reading questions of band 4: what is said between the lines.

import type { ReadingItem } from '../item';

/**
 * Holds 24 items as plain data, where the answer usually has to be drawn from irony or implication
 * rather than found in the wording. The supported option comes first in every item and nothing
 * else records it, so a new or edited item has to keep that position. In r4-13, the summary and
 * the report disagree and nobody has remarked on it, which points to the first option, that hardly
 * anybody has read the full report. The other three options echo details of the passage but do not
 * follow from it. Ids run from r4-01 to r4-24, and the prefix agrees with the band field.
 */
export const readingBand4: readonly ReadingItem[] = [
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
  {
    id: 'r4-13',
    band: 4,
    skill: 'inference',
    passage:
      "The committee's report runs to nine hundred pages, which may explain why those who cite it most confidently tend to cite the summary, and why nobody has yet remarked that the two disagree.",
    prompt: 'What does the writer imply?',
    options: [
      'Hardly anybody has read the full report.',
      'The summary was written by somebody else.',
      'The report is admired for its great detail.',
      'Nobody has dared to criticise the committee.',
    ],
  },
  {
    id: 'r4-14',
    band: 4,
    skill: 'attitude',
    passage:
      'The architect has described the building as "a conversation with the city". If so, it is the kind of conversation in which one party shouts and the other closes the window.',
    prompt: "What is the writer's tone?",
    options: ['Wittily disapproving', 'Respectfully curious', 'Openly enthusiastic', 'Carefully neutral'],
  },
  {
    id: 'r4-15',
    band: 4,
    skill: 'vocabulary',
    passage:
      'Her praise was so lavish, and so evenly distributed among good and bad alike, that nobody who received it could derive any comfort from it.',
    prompt: 'What does "lavish" mean here?',
    options: ['Given very freely', 'Very carefully worded', 'Slow in coming', 'Privately expressed'],
  },
  {
    id: 'r4-16',
    band: 4,
    skill: 'gist',
    passage:
      'A map that recorded every detail of the land would have to be as large as the land, and as useless. What a map leaves out is not its failing but its purpose; the only question is who decides.',
    prompt: 'What does the writer claim?',
    options: [
      'Maps are useful because they leave things out.',
      'Maps ought to show far more than they do.',
      'Maps should only be drawn by experts.',
      'Maps have become too large to be of use.',
    ],
  },
  {
    id: 'r4-17',
    band: 4,
    skill: 'reason',
    passage:
      'Vaccination is liable to be undone by its own success. Once a disease has become a rumour, the rare side effects of preventing it loom larger than the disease itself, and parents begin to wonder what all the fuss was about.',
    prompt: 'Why may success weaken vaccination?',
    options: [
      'People no longer see what it protects them from.',
      'The vaccines gradually lose their strength.',
      'The side effects become more frequent.',
      'Doctors stop recommending it to parents.',
    ],
  },
  {
    id: 'r4-18',
    band: 4,
    skill: 'inference',
    passage:
      'Asked whether he had ever doubted the bridge, the engineer replied that he had doubted it every day for eleven years, and that this was the reason it was still standing.',
    prompt: 'What does the engineer mean?',
    options: [
      'His constant questioning made it safe.',
      'He had wanted the work to be stopped.',
      'It took longer to build than was planned.',
      'He had too little faith in his own skill.',
    ],
  },
  {
    id: 'r4-19',
    band: 4,
    skill: 'detail',
    passage:
      'The treaty obliged its signatories to reduce emissions by a third, yet left it to each of them to name the year from which the reduction was to be measured. Several discovered a sudden affection for their dirtiest decade.',
    prompt: 'What weakness of the treaty is described?',
    options: [
      'Countries could pick a convenient starting point.',
      'Countries could leave the treaty at any time.',
      'Several countries had refused to sign it.',
      'The reduction demanded was far too large.',
    ],
  },
  {
    id: 'r4-20',
    band: 4,
    skill: 'gist',
    passage:
      'That the ancients built no such machines is usually put down to ignorance. But they had the principles, the metals and the craftsmen; what they lacked, in a world where labour was all but free, was any reason to bother.',
    prompt: 'What does the writer argue?',
    options: [
      'Cheap labour, not ignorance, held machines back.',
      'Their craftsmen were too poor to build machines.',
      'Their knowledge of metals has been overrated.',
      'Machines would have set their labourers free.',
    ],
  },
  {
    id: 'r4-21',
    band: 4,
    skill: 'inference',
    passage:
      'The biographer thanks the family for its "unstinting cooperation", a phrase that the reader may weigh against the complete absence, in six hundred pages, of a single letter written after 1950.',
    prompt: 'What does the reviewer suggest?',
    options: [
      'The family held back important material.',
      'The family wrote part of the book itself.',
      'The subject stopped writing in old age.',
      'The biographer mislaid some of the letters.',
    ],
  },
  {
    id: 'r4-22',
    band: 4,
    skill: 'vocabulary',
    passage:
      'What began as a temporary expedient, a row of huts put up in a fortnight to house the overflow, has now served three generations of students.',
    prompt: 'What does "expedient" mean here?',
    options: [
      'A quick way out of a difficulty',
      'An ambitious experiment',
      'An embarrassing mistake',
      'A formal agreement',
    ],
  },
  {
    id: 'r4-23',
    band: 4,
    skill: 'attitude',
    passage:
      'I do not doubt that the new software will save us time. The previous version saved us so much that two of my colleagues now do nothing but look after it.',
    prompt: "What is the writer's attitude to the software?",
    options: [
      'Sceptical of its benefits',
      'Grateful for the time it saves',
      'Afraid of being replaced by it',
      'Eager to learn how to use it',
    ],
  },
  {
    id: 'r4-24',
    band: 4,
    skill: 'reason',
    passage:
      'Because the prize is awarded for a single discovery, it rewards those who reach the summit and forgets those who cut the steps. Young researchers, who can count, have drawn the obvious conclusion about which kind of work to avoid.',
    prompt: 'What effect does the prize have on young researchers?',
    options: [
      'They shun the groundwork that others rely on.',
      'They lose all interest in winning prizes.',
      'They share their discoveries more freely.',
      'They work on too many problems at once.',
    ],
  },
];
