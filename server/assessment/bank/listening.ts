// The listening questions of the start assessment. After a change of what is said, run `npm run content`.
import { awb, rms, slt, type ListeningItem } from './item';

/**
 * The first option must be the right one, since `isRight` looks for place 0 of this list. In
 * l1-06, three pens at two dollars make '六美元', and in l2-02 twenty minutes after 10:15 is 10:35.
 * Wrong options often pick up something that was really said, such as the price of one pen, so a
 * changed line can make another option true. The voice matters too: `slt` is a woman and `rms` and
 * `awb` are men, and many prompts and options say 她, 他, "she" or "his". Change the voice and these
 * words together.
 */
export const listeningItems: readonly ListeningItem[] = [
  {
    id: 'l0-01',
    band: 0,
    skill: 'keyword',
    lines: [slt('I have a cat.')],
    prompt: '她有什么？',
    options: ['一只猫', '一只狗', '一顶帽子', '一辆汽车'],
  },
  {
    id: 'l0-02',
    band: 0,
    skill: 'keyword',
    lines: [rms('My bag is red.')],
    prompt: '他的包是什么颜色的？',
    options: ['红色', '蓝色', '绿色', '黄色'],
  },
  {
    id: 'l0-03',
    band: 0,
    skill: 'number',
    lines: [slt('I can see three birds.')],
    prompt: '她看见了几只鸟？',
    options: ['三只', '两只', '五只', '八只'],
  },
  {
    id: 'l0-04',
    band: 0,
    skill: 'keyword',
    lines: [rms('I like bananas.')],
    prompt: '他喜欢什么？',
    options: ['香蕉', '苹果', '橙子', '葡萄'],
  },
  {
    id: 'l0-05',
    band: 0,
    skill: 'keyword',
    lines: [slt('This is my mother.')],
    prompt: '她在介绍谁？',
    options: ['妈妈', '爸爸', '哥哥', '老师'],
  },
  {
    id: 'l0-06',
    band: 0,
    skill: 'action',
    lines: [rms('Please open the door.')],
    prompt: '他请你做什么？',
    options: ['开门', '关门', '开窗', '坐下'],
  },
  {
    id: 'l0-07',
    band: 0,
    skill: 'number',
    lines: [slt('I am seven years old.')],
    prompt: '她几岁了？',
    options: ['七岁', '六岁', '九岁', '十一岁'],
  },
  {
    id: 'l0-08',
    band: 0,
    skill: 'keyword',
    lines: [rms('It is very cold today.')],
    prompt: '今天天气怎么样？',
    options: ['很冷', '很热', '有雨', '有风'],
  },
  {
    id: 'l0-09',
    band: 0,
    skill: 'action',
    lines: [slt('The boy is swimming.')],
    prompt: '男孩在做什么？',
    options: ['游泳', '唱歌', '睡觉', '跑步'],
  },
  {
    id: 'l0-10',
    band: 0,
    skill: 'keyword',
    lines: [rms('I want some milk, please.')],
    prompt: '他想要什么？',
    options: ['牛奶', '果汁', '米饭', '面包'],
  },
  {
    id: 'l0-11',
    band: 0,
    skill: 'action',
    lines: [slt('Touch your nose.')],
    prompt: '她让你摸哪里？',
    options: ['鼻子', '耳朵', '嘴巴', '眼睛'],
  },
  {
    id: 'l0-12',
    band: 0,
    skill: 'keyword',
    lines: [rms('The book is on the bed.')],
    prompt: '书在哪里？',
    options: ['床上', '床下', '桌上', '包里'],
  },
  {
    id: 'l1-01',
    band: 1,
    skill: 'detail',
    lines: [slt('What time do you get up, Tom?'), rms('At half past six. I have breakfast at seven.')],
    prompt: '汤姆几点起床？',
    options: ['六点半', '六点整', '七点整', '七点半'],
  },
  {
    id: 'l1-02',
    band: 1,
    skill: 'detail',
    lines: [rms('Do you go to school by bus?'), slt('No, I ride my bike. My brother takes the bus.')],
    prompt: '女孩怎么去上学？',
    options: ['骑自行车', '坐公交车', '走路', '坐爸爸的车'],
  },
  {
    id: 'l1-03',
    band: 1,
    skill: 'gist',
    lines: [slt('Can I help you?'), rms('Yes. I would like a cheese sandwich and a cup of tea.')],
    prompt: '他们最可能在哪里？',
    options: ['餐馆', '医院', '图书馆', '车站'],
  },
  {
    id: 'l1-04',
    band: 1,
    skill: 'detail',
    lines: [rms('Where are my keys? They are not on the table.'), slt('Look under the chair. I saw them there.')],
    prompt: '钥匙最可能在哪里？',
    options: ['椅子下面', '桌子上面', '桌子下面', '椅子上面'],
  },
  {
    id: 'l1-05',
    band: 1,
    skill: 'detail',
    lines: [
      slt("Let's play tennis on Saturday."),
      rms('Sorry, I am busy then. How about Sunday?'),
      slt('Sunday is fine.'),
    ],
    prompt: '他们哪天打网球？',
    options: ['星期日', '星期六', '星期五', '星期一'],
  },
  {
    id: 'l1-06',
    band: 1,
    skill: 'number',
    lines: [rms('How much are these pens?'), slt('Two dollars each.'), rms('I will take three, please.')],
    prompt: '男士要付多少钱？',
    options: ['六美元', '两美元', '三美元', '五美元'],
  },
  {
    id: 'l1-07',
    band: 1,
    skill: 'gist',
    lines: [slt('You look tired, Ben.'), rms('I am. My baby sister cried all night.')],
    prompt: '本为什么很累？',
    options: ['妹妹哭了一夜', '作业写到很晚', '自己病了一夜', '早上起来跑步'],
  },
  {
    id: 'l1-08',
    band: 1,
    skill: 'detail',
    lines: [slt('My father is a cook, and my mother is a nurse. I want to be a teacher.')],
    prompt: '她自己想做什么工作？',
    options: ['老师', '厨师', '护士', '医生'],
  },
  {
    id: 'l2-01',
    band: 2,
    skill: 'sequence',
    lines: [
      rms(
        'Before we visit the museum, we will stop for lunch in the park. After the museum, you can go shopping until the bus leaves.',
      ),
    ],
    prompt: 'What will the group do first?',
    options: ['Have lunch', 'Visit the museum', 'Go shopping', 'Take the bus home'],
  },
  {
    id: 'l2-02',
    band: 2,
    skill: 'detail',
    lines: [
      slt(
        'The ten fifteen train to Oxford is running twenty minutes late. It will now leave from platform four, not platform two.',
      ),
    ],
    prompt: 'When will the train probably leave?',
    options: ['At 10:35', 'At 10:15', 'At 10:20', 'At 10:45'],
  },
  {
    id: 'l2-03',
    band: 2,
    skill: 'gist',
    lines: [
      slt(
        'Hello, I was at your library this morning, and I think I left my umbrella near the computers. Has anyone handed it in?',
      ),
    ],
    prompt: 'Why is the woman calling?',
    options: [
      'To find something she lost',
      'To book a computer',
      'To ask about opening hours',
      'To return something she found',
    ],
  },
  {
    id: 'l2-04',
    band: 2,
    skill: 'reason',
    lines: [
      slt('I thought you were going camping this weekend.'),
      rms('We were, and the weather looks perfect. But our car broke down yesterday.'),
    ],
    prompt: 'Why is the man not going camping?',
    options: ['His car is not working.', 'The weather is bad.', 'He has to work.', 'His tent is broken.'],
  },
  {
    id: 'l2-05',
    band: 2,
    skill: 'detail',
    lines: [
      rms('How was the new restaurant?'),
      slt("The food was lovely, and it wasn't expensive. But we had to wait almost an hour for it."),
    ],
    prompt: 'What did the woman dislike?',
    options: ['The slow service', 'The high prices', 'The taste of the food', 'The long journey'],
  },
  {
    id: 'l2-06',
    band: 2,
    skill: 'sequence',
    lines: [
      slt('Shall I post the letter now?'),
      rms('Not yet. Make a copy first, then ask Mary to sign it. You can post it on your way home.'),
    ],
    prompt: 'What should the woman do just after copying the letter?',
    options: ['Get it signed', 'Post it', 'Go home', 'Read it to Mary'],
  },
  {
    id: 'l2-07',
    band: 2,
    skill: 'reason',
    lines: [
      rms(
        "I used to drive to work, but now I walk. It takes longer and it doesn't save much money, but I feel much healthier.",
      ),
    ],
    prompt: 'What does the man like about walking?',
    options: [
      'It is good for his body.',
      'It is faster than driving.',
      'It saves a lot of money.',
      'It lets him meet people.',
    ],
  },
  {
    id: 'l2-08',
    band: 2,
    skill: 'detail',
    lines: [
      slt('This jacket is too small. Do you have a larger one in blue?'),
      rms("Only in black, I'm afraid."),
      slt("All right, I'll take that one."),
    ],
    prompt: 'Which jacket does the woman buy?',
    options: ['A larger black one', 'A larger blue one', 'A smaller black one', 'A smaller blue one'],
  },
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
        'When the town made its buses free, officials expected traffic to fall sharply. Buses did get busier, but most of the new passengers had previously walked or cycled, so the roads are as crowded as ever.',
      ),
    ],
    prompt: 'What is the main point?',
    options: [
      'The plan failed to reduce traffic.',
      'Few people wanted free buses.',
      'The buses became too crowded to use.',
      'Many drivers started cycling.',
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
        'Rereading your notes feels productive, because the material seems familiar. Yet students who close the book and try to recall it, though they feel less confident, consistently remember more a week later.',
      ),
    ],
    prompt: 'What does the speaker recommend?',
    options: [
      'Testing your own memory',
      'Reading notes several times',
      'Studying familiar topics',
      'Building confidence first',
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
        "The trouble with rewarding hospitals for short waiting times is not that managers ignore the target, but that they meet it, often by redefining when the wait begins. The figures improve, while the patient's experience remains stubbornly unchanged.",
      ),
    ],
    prompt: "What is the speaker's main argument?",
    options: [
      'A target can be met without real gains.',
      'Managers rarely take targets seriously.',
      'Waiting targets are too hard to reach.',
      'Patients misjudge how long they wait.',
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
];
