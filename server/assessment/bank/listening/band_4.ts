// The listening questions of band 4: what is said between the lines. After a change of what is said, run `npm run content`.

import { awb, rms, slt, type ListeningItem } from '../item';

/**
 * Holds twenty-four listening questions in which the answer must be inferred from irony,
 * understatement or a concession, not from a stated fact. Each entry passes its spoken text
 * through awb, rms or slt, and two-line entries are a dialogue in spoken order. The fitting answer
 * stands first in every options list and no field marks it, so reordering options loses the key.
 * Prompts and options call the slt speaker a woman and the awb speaker a man, so swapping helpers
 * can contradict them: l4-04 asks for "the man's position", which is awb's reply. Wrong options
 * often echo words from the speech, as "devices" does in l4-03.
 */
export const listeningBand4: readonly ListeningItem[] = [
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
  {
    id: 'l4-13',
    band: 4,
    skill: 'inference',
    lines: [
      awb(
        'The company maintains that it has always taken safety seriously, and I see no reason to disbelieve it. It is only that the accidents seem to have been taken rather more seriously since the cameras arrived.',
      ),
    ],
    prompt: 'What does the speaker imply?',
    options: [
      'The company acts when the public is watching.',
      "The company's record on safety is excellent.",
      'The cameras have brought the accidents to an end.',
      'The press has treated the company unfairly.',
    ],
  },
  {
    id: 'l4-14',
    band: 4,
    skill: 'attitude',
    lines: [
      slt(
        'He assures us that he has no personal ambition whatsoever. He has assured us of it in every newspaper, on every channel, and now in a book with his portrait on the cover.',
      ),
    ],
    prompt: "What is the speaker's attitude?",
    options: [
      'She does not believe him.',
      'She admires his modesty.',
      'She is moved by his story.',
      'She wishes he were more ambitious.',
    ],
  },
  {
    id: 'l4-15',
    band: 4,
    skill: 'gist',
    lines: [
      rms(
        `It's often remarked that nobody reads the terms before clicking "agree". I'd go further. They are written in the confident expectation that nobody will, and a document designed not to be read is hardly an agreement at all.`,
      ),
    ],
    prompt: "What is the speaker's main point?",
    options: [
      'Such agreements are not genuine ones.',
      'People should read before they click.',
      'The terms ought to be kept up to date.',
      'Companies trust their customers too much.',
    ],
  },
  {
    id: 'l4-16',
    band: 4,
    skill: 'inference',
    lines: [
      slt('Did the chairman accept your explanation?'),
      awb('He thanked me for it at some length, and then inquired whether I had ever considered a career abroad.'),
    ],
    prompt: 'What does the man conclude?',
    options: [
      'The chairman would like to be rid of him.',
      'The chairman was convinced by what he said.',
      'He is about to be promoted to a better post.',
      'He ought to have explained himself at length.',
    ],
  },
  {
    id: 'l4-17',
    band: 4,
    skill: 'reason',
    lines: [
      slt(
        'One might suppose that doubling the number of lanes would halve the delays. In practice, the emptier road tempts people out of trains and into their cars, until the jam is exactly as long as before, only wider.',
      ),
    ],
    prompt: 'Why do wider roads fail to end the delays?',
    options: [
      'They attract additional drivers.',
      'They take too many years to build.',
      'Drivers keep to the lanes they know.',
      'Trains are slowed down by the work.',
    ],
  },
  {
    id: 'l4-18',
    band: 4,
    skill: 'detail',
    lines: [
      rms(
        'The court did not rule that the search was lawful. It held, rather more narrowly, that since nobody had objected at the time, the question could no longer be raised.',
      ),
    ],
    prompt: 'What did the court decide?',
    options: [
      'It was too late to challenge the search.',
      'The search had been carried out lawfully.',
      'The search had clearly broken the law.',
      'Nobody had been harmed by the search.',
    ],
  },
  {
    id: 'l4-19',
    band: 4,
    skill: 'attitude',
    lines: [
      awb(
        'As a work of history, the film leaves something to be desired: accurate dates, for instance, and facts. As an advertisement for its costume department, it can hardly be faulted.',
      ),
    ],
    prompt: 'How does the speaker judge the film?',
    options: [
      'Good to look at, but unreliable',
      'Accurate, but visually dull',
      'Well researched and well made',
      'Spoiled by too much advertising',
    ],
  },
  {
    id: 'l4-20',
    band: 4,
    skill: 'gist',
    lines: [
      slt(
        'We praise the explorers who set out without knowing what lay ahead. We seldom spare a thought for those who set out in the same spirit and were never heard of again, and so we conclude that boldness pays.',
      ),
    ],
    prompt: "What is the speaker's argument?",
    options: [
      'We judge boldness only by those who survived.',
      'Explorers were braver in the past than today.',
      'Bold people are usually rewarded in the end.',
      'Explorers should have prepared more carefully.',
    ],
  },
  {
    id: 'l4-21',
    band: 4,
    skill: 'inference',
    lines: [
      rms('I hear the two departments are finally cooperating.'),
      slt("They share a corridor now, if that's what you mean. I believe somebody even held a door open last week."),
    ],
    prompt: 'What does the woman imply?',
    options: [
      'There is hardly any cooperation.',
      'The two have become close friends.',
      'The new corridor has solved the problem.',
      'One department has been very rude.',
    ],
  },
  {
    id: 'l4-22',
    band: 4,
    skill: 'attitude',
    lines: [
      rms(
        "My colleagues have urged me to welcome the new rules as a step in the right direction. I'd be glad to, if I could be persuaded that standing still while facing the right way counts as a step.",
      ),
    ],
    prompt: 'What does the speaker think of the rules?',
    options: [
      'They change nothing in practice.',
      'They go further than is necessary.',
      'They point in the wrong direction.',
      'They deserve wider support.',
    ],
  },
  {
    id: 'l4-23',
    band: 4,
    skill: 'reason',
    lines: [
      awb(
        'The vaccine itself was never in short supply. What ran out was the little glass bottle it travels in, a thing so cheap that it had occurred to no one to find a second supplier.',
      ),
    ],
    prompt: 'What caused the shortage?',
    options: [
      'A minor part came from a single source.',
      'Too little of the vaccine was produced.',
      'The price of the vaccine rose too quickly.',
      'The bottles kept breaking on the way.',
    ],
  },
  {
    id: 'l4-24',
    band: 4,
    skill: 'detail',
    lines: [
      slt(
        'Her first novel sold poorly, though not, as is sometimes claimed, because the critics ignored it. They reviewed it everywhere, and with enthusiasm. The trouble was that only eight hundred copies had been printed.',
      ),
    ],
    prompt: 'Why did the novel sell poorly?',
    options: [
      'Too few copies existed.',
      'The critics paid it no attention.',
      'The reviews were unfavourable.',
      'It was priced far too high.',
    ],
  },
];
