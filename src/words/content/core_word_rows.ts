// The graded core words: five levels of twelve senses. Within a level no two meanings may be mistaken for each other,
// because they serve as each other's wrong choices.

/**
 * A row is three lines, with " | " between the parts of a line:
 *   term | sense id | meaning | part of speech | phonetics
 *   an example that holds the term | its translation
 *   another sentence with a gap in place of the term | its translation
 */
export const coreWordRows = [
  `
  cat | cat-animal | 猫 | n. | /kæt/
  The cat is on my bed. | 猫在我的床上。
  My ___ says "meow". | 我的猫“喵喵”叫。

  dog | dog-animal | 狗 | n. | /dɒɡ/
  I have a little dog. | 我有一只小狗。
  The ___ barks at the door. | 狗对着门汪汪叫。

  apple | apple-fruit | 苹果 | n. | /ˈæpl/
  This apple is sweet. | 这个苹果很甜。
  I pick a red ___ from the tree. | 我从树上摘下一个红苹果。

  water | water-drink | 水 | n. | /ˈwɔːtə/
  I drink water every day. | 我每天都喝水。
  Fish swim in the ___. | 鱼在水里游。

  book | book-reading | 书 | n. | /bʊk/
  This is my new book. | 这是我的新书。
  Mum reads a ___ to me. | 妈妈给我读一本书。

  sun | sun-sky | 太阳 | n. | /sʌn/
  The sun is warm today. | 今天的太阳暖暖的。
  The ___ comes up in the morning. | 太阳在早晨升起。

  eat | eat-food | 吃 | v. | /iːt/
  We eat rice for lunch. | 我们午饭吃米饭。
  I am hungry. I want to ___. | 我饿了，想吃东西。

  run | run-move-fast | 跑 | v. | /rʌn/
  I can run very fast. | 我能跑得很快。
  Walk, please. Do not ___! | 请慢慢走，不要跑！

  sleep | sleep-rest | 睡觉 | v. | /sliːp/
  Babies sleep a lot. | 小宝宝要睡很多觉。
  At night, I ___ in my bed. | 夜里，我在自己的床上睡觉。

  happy | happy-feeling | 高兴的 | adj. | /ˈhæpi/
  I am happy to see you. | 见到你我很高兴。
  She smiles when she is ___. | 她高兴的时候就会笑。

  big | big-size | 大的 | adj. | /bɪɡ/
  We live in a big city. | 我们住在一个大城市。
  A mouse is small, but an elephant is ___. | 老鼠很小，大象却很大。

  cold | cold-temperature | 冷的 | adj. | /kəʊld/
  My hands are cold. | 我的手很冷。
  Fire is hot, and ice is ___. | 火是热的，冰是冷的。
  `,
  `
  breakfast | breakfast-meal | 早餐 | n. | /ˈbrekfəst/
  I have an egg for breakfast. | 我早餐吃一个鸡蛋。
  The first meal of the day is ___. | 一天的第一顿饭是早餐。

  friend | friend-person | 朋友 | n. | /frend/
  Lily is my best friend. | 莉莉是我最好的朋友。
  I made a new ___ at school. | 我在学校交了一个新朋友。

  weather | weather-outdoors | 天气 | n. | /ˈweðə/
  The weather is fine today. | 今天天气很好。
  What is the ___ like, sunny or rainy? | 天气怎么样，是晴天还是下雨？

  ticket | ticket-travel | 票 | n. | /ˈtɪkɪt/
  I need a ticket to Beijing. | 我需要一张去北京的票。
  Show your ___ before you get on the train. | 上火车前请出示你的票。

  kitchen | kitchen-room | 厨房 | n. | /ˈkɪtʃɪn/
  Our kitchen is small but clean. | 我们的厨房虽小，却很干净。
  Dad is cooking in the ___. | 爸爸正在厨房做饭。

  help | help-assist | 帮助 | v. | /help/
  Can you help me, please? | 请问你能帮帮我吗？
  The box is heavy. Let me ___ you. | 箱子很重，我来帮你吧。

  borrow | borrow-take | 借入 | v. | /ˈbɒrəʊ/
  May I borrow your pen? | 我可以借用你的笔吗？
  You can ___ five books from the library. | 你可以从图书馆借五本书。

  arrive | arrive-reach | 到达 | v. | /əˈraɪv/
  We arrive at school at eight. | 我们八点到校。
  The train leaves at six and will ___ at nine. | 火车六点出发，九点到达。

  forget | forget-memory | 忘记 | v. | /fəˈɡet/
  I often forget his name. | 我常常忘记他的名字。
  It is raining. Do not ___ your umbrella. | 下雨了，别忘了带伞。

  busy | busy-occupied | 忙碌的 | adj. | /ˈbɪzi/
  My mother is busy today. | 我妈妈今天很忙。
  I have a lot to do, so I am very ___. | 我有很多事要做，所以非常忙。

  quiet | quiet-sound | 安静的 | adj. | /ˈkwaɪət/
  The street is quiet at night. | 这条街夜里很安静。
  Please be ___. The baby is sleeping. | 请安静，宝宝在睡觉。

  cheap | cheap-price | 便宜的 | adj. | /tʃiːp/
  These shoes are cheap. | 这双鞋很便宜。
  It is only one dollar. That is ___! | 只要一美元，真便宜！
  `,
  `
  reason | reason-cause | 原因；理由 | n. | /ˈriːzn/
  There is a reason for every rule. | 每条规则都有它的理由。
  Tell me the ___ why you were late. | 告诉我你迟到的原因。

  opinion | opinion-view | 看法；意见 | n. | /əˈpɪnjən/
  What is your opinion of the film? | 你对这部电影有什么看法？
  In my ___, the first plan is better. | 依我看，第一个方案更好。

  habit | habit-routine | 习惯 | n. | /ˈhæbɪt/
  Reading before bed is a good habit. | 睡前阅读是个好习惯。
  Biting your nails is a bad ___. | 咬指甲是个坏习惯。

  journey | journey-trip | 旅程 | n. | /ˈdʒɜːni/
  The journey took three days. | 这段旅程花了三天。
  It is a long ___ from here to the sea. | 从这里到海边是一段很长的旅程。

  explain | explain-make-clear | 解释 | v. | /ɪkˈspleɪn/
  Let me explain how it works. | 我来解释一下它是怎么运作的。
  I do not understand. Could you ___ it again? | 我没听懂，你能再解释一遍吗？

  compare | compare-examine | 比较 | v. | /kəmˈpeə/
  Always compare prices before you buy. | 买东西之前一定要比较价格。
  Please ___ the two pictures and find the differences. | 请比较这两幅图，找出不同之处。

  suggest | suggest-propose | 建议 | v. | /səˈdʒest/
  I suggest taking the early train. | 我建议坐早班火车。
  Doctors ___ that we drink more water. | 医生建议我们多喝水。

  improve | improve-get-better | 改进；提高 | v. | /ɪmˈpruːv/
  I want to improve my English. | 我想提高英语水平。
  Practise every day, and your writing will ___. | 每天练习，你的写作就会提高。

  protect | protect-keep-safe | 保护 | v. | /prəˈtekt/
  We must protect wild animals. | 我们必须保护野生动物。
  Sunglasses ___ your eyes from the sun. | 太阳镜保护眼睛不受阳光伤害。

  curious | curious-eager | 好奇的 | adj. | /ˈkjʊəriəs/
  Children are curious about everything. | 孩子们对一切都很好奇。
  She is so ___ that she never stops asking why. | 她太好奇了，总是不停地问为什么。

  similar | similar-alike | 相似的 | adj. | /ˈsɪmələ/
  The two sisters have similar voices. | 姐妹俩的声音很相似。
  Your bag is ___ to mine, but not the same. | 你的包和我的很像，但不完全一样。

  patient | patient-calm | 有耐心的 | adj. | /ˈpeɪʃnt/
  Our teacher is very patient with us. | 老师对我们很有耐心。
  Be ___. Seeds take time to grow. | 耐心一点，种子生长需要时间。
  `,
  `
  evidence | evidence-proof | 证据 | n. | /ˈevɪdəns/
  There is no evidence of life on the moon. | 没有证据表明月球上有生命。
  The police need more ___ to prove that he did it. | 警方需要更多证据来证明是他干的。

  method | method-way | 方法 | n. | /ˈmeθəd/
  This method saves a lot of time. | 这种方法能节省很多时间。
  She uses a new ___ of teaching children to read. | 她用一种新方法教孩子们阅读。

  resource | resource-supply | 资源 | n. | /rɪˈsɔːs/
  Time is our most valuable resource. | 时间是我们最宝贵的资源。
  Fresh water is a limited natural ___. | 淡水是一种有限的自然资源。

  trend | trend-direction | 趋势 | n. | /trend/
  The chart shows an upward trend. | 图表显示出上升的趋势。
  There is a growing ___ towards working from home. | 居家办公的趋势日益明显。

  indicate | indicate-show | 表明 | v. | /ˈɪndɪkeɪt/
  The results indicate that the drug is safe. | 结果表明这种药是安全的。
  Dark clouds usually ___ that rain is coming. | 乌云通常表明快要下雨了。

  reduce | reduce-make-less | 减少 | v. | /rɪˈdjuːs/
  Cycling helps reduce air pollution. | 骑自行车有助于减少空气污染。
  Use both sides of the paper to ___ waste. | 纸张双面使用，以减少浪费。

  maintain | maintain-keep | 维持；保持 | v. | /meɪnˈteɪn/
  It is hard to maintain such a high speed. | 很难一直保持这么高的速度。
  Regular exercise helps you ___ a healthy weight. | 经常锻炼有助于保持健康的体重。

  adapt | adapt-adjust | 适应 | v. | /əˈdæpt/
  Animals adapt to their surroundings. | 动物会适应周围的环境。
  It took him a year to ___ to life abroad. | 他花了一年才适应国外的生活。

  estimate | estimate-judge-size | 估计 | v. | /ˈestɪmeɪt/
  Experts estimate that the tree is 500 years old. | 专家估计这棵树有五百岁了。
  We cannot count the birds, so we ___ their number. | 我们数不清这些鸟，只好估计它们的数量。

  reliable | reliable-trusted | 可靠的 | adj. | /rɪˈlaɪəbl/
  Is this information reliable? | 这条信息可靠吗？
  The old car is ___ and never breaks down. | 这辆旧车很可靠，从不抛锚。

  efficient | efficient-productive | 高效的 | adj. | /ɪˈfɪʃnt/
  We need a more efficient way to work. | 我们需要更高效的工作方式。
  The new engine is so ___ that it uses half the fuel. | 新发动机非常高效，油耗只有原来的一半。

  temporary | temporary-brief | 暂时的 | adj. | /ˈtemprəri/
  She found a temporary job for the summer. | 她找到一份暑期临时工作。
  The pain is only ___ and will be gone in a day. | 疼痛只是暂时的，一天就会消失。
  `,
  `
  assumption | assumption-belief | 假设 | n. | /əˈsʌmpʃn/
  The whole plan rests on one assumption. | 整个计划都建立在一个假设之上。
  We are working on the ___ that prices will not rise. | 我们是在价格不会上涨的假设下开展工作的。

  perspective | perspective-viewpoint | 视角 | n. | /pəˈspektɪv/
  Travel gave her a new perspective on life. | 旅行给了她看待生活的新视角。
  The story is told from a child's ___. | 这个故事是从孩子的视角讲述的。

  bias | bias-prejudice | 偏见 | n. | /ˈbaɪəs/
  A good judge must be free from bias. | 好的法官必须不带偏见。
  The report shows a clear ___ against older workers. | 这份报告对年长员工表现出明显的偏见。

  consequence | consequence-result | 后果 | n. | /ˈkɒnsɪkwəns/
  Every choice has a consequence. | 每个选择都有后果。
  Flooding is a direct ___ of cutting down the forest. | 洪水是砍伐森林的直接后果。

  evaluate | evaluate-assess | 评估 | v. | /ɪˈvæljueɪt/
  We need to evaluate the risks first. | 我们需要先评估风险。
  The trial will ___ how well the treatment works. | 这项试验将评估该疗法的效果。

  justify | justify-give-reasons | 证明……合理 | v. | /ˈdʒʌstɪfaɪ/
  Nothing can justify such cruelty. | 任何理由都不能为这种残忍行为开脱。
  How can you ___ spending so much on one dinner? | 一顿晚饭花这么多钱，你怎么证明这是合理的？

  imply | imply-hint | 暗示 | v. | /ɪmˈplaɪ/
  His silence seemed to imply agreement. | 他的沉默似乎暗示着同意。
  She did not say it openly, but her words ___ that I was wrong. | 她没有明说，但话里暗示是我错了。

  undermine | undermine-weaken | 逐渐削弱 | v. | /ˌʌndəˈmaɪn/
  Constant criticism can undermine confidence. | 不断的批评会逐渐削弱自信。
  Broken promises slowly ___ people's trust. | 一再失信会慢慢削弱人们的信任。

  contradict | contradict-conflict | 与……矛盾 | v. | /ˌkɒntrəˈdɪkt/
  The new findings contradict the old theory. | 新的发现与旧理论相矛盾。
  The two reports ___ each other, so one must be false. | 两份报告互相矛盾，必有一份是假的。

  ambiguous | ambiguous-unclear | 有歧义的 | adj. | /æmˈbɪɡjuəs/
  The wording of the contract is ambiguous. | 这份合同的措辞有歧义。
  The sentence is ___ and can be read in two ways. | 这句话有歧义，可以有两种理解。

  coherent | coherent-logical | 连贯的 | adj. | /kəʊˈhɪərənt/
  She gave a clear and coherent account. | 她的叙述清楚而连贯。
  Link your ideas so that they form a ___ argument. | 把想法串联起来，形成连贯的论证。

  inevitable | inevitable-certain | 不可避免的 | adj. | /ɪnˈevɪtəbl/
  Some mistakes are inevitable when you learn. | 学习时犯些错误是不可避免的。
  Change is ___, and nobody can stop it. | 变化不可避免，谁也阻挡不了。
  `,
];
