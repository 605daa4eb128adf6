// The graded core words, in five levels. Within a level no two meanings may be mistaken for each other, because they serve
// as each other's wrong choices.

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
  I can only walk. Do not ___ so fast! | 我只能走，别跑那么快！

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

  sad | sad-feeling | 难过的 | adj. | /sæd/
  She is sad today. | 她今天很难过。
  He lost his dog, so he is very ___. | 他的狗丢了，所以他很难过。

  hot | hot-temperature | 热的 | adj. | /hɒt/
  It is hot today. | 今天很热。
  It is ___ in summer, so we swim. | 夏天很热，所以我们去游泳。

  black | black-colour | 黑色的 | adj. | /blæk/
  He has a black dog. | 他有一只黑色的狗。
  Grandpa has white hair, but my hair is ___. | 爷爷的头发是白色的，我的头发是黑色的。

  white | white-colour | 白色的 | adj. | /waɪt/
  Her new bag is white. | 她的新包是白色的。
  Snow is ___, not black. | 雪是白色的，不是黑色的。

  drink | drink-water | 喝 | v. | /drɪŋk/
  We drink tea at home. | 我们在家喝茶。
  I want to ___ some water. | 我想喝点水。

  walk | walk-on-foot | 走路 | v. | /wɔːk/
  We walk to school. | 我们走路去上学。
  Grandma cannot run, but she can ___ to the shop. | 奶奶跑不动，但能走路去商店。

  jump | jump-up | 跳 | v. | /dʒʌmp/
  I can jump very high. | 我能跳得很高。
  This box is high. Can you ___ over it? | 这个箱子很高，你能跳过去吗？

  sit | sit-chair | 坐 | v. | /sɪt/
  We sit under a big tree. | 我们坐在一棵大树下。
  This is your chair. Please ___ down. | 这是你的椅子，请坐下。

  father | father-family | 爸爸 | n. | /ˈfɑːðə/
  My father is a doctor. | 我爸爸是医生。
  My mother and my ___ have three children. | 我的爸爸妈妈有三个孩子。

  rabbit | rabbit-animal | 兔子 | n. | /ˈræbɪt/
  The rabbit is eating a carrot. | 兔子在吃胡萝卜。
  A ___ has long ears and a short tail. | 兔子有长长的耳朵和短短的尾巴。

  milk | milk-drink | 牛奶 | n. | /mɪlk/
  I have milk and bread in the morning. | 我早上喝牛奶、吃面包。
  We get ___ from cows. | 牛奶是从奶牛身上挤来的。

  nose | nose-body | 鼻子 | n. | /nəʊz/
  My dog has a wet nose. | 我的狗鼻子湿湿的。
  I smell the flower with my ___. | 我用鼻子闻花。

  hat | hat-clothes | 帽子 | n. | /hæt/
  I like your red hat. | 我喜欢你的红帽子。
  The sun is hot. Put a ___ on your head. | 太阳很晒，头上戴顶帽子吧。

  sister | sister-family | 姐姐；妹妹 | n. | /ˈsɪstə/
  My sister is five years old. | 我妹妹五岁。
  She is my ___. We have the same mother. | 她是我姐姐，我们是同一个妈妈。

  monkey | monkey-animal | 猴子 | n. | /ˈmʌŋki/
  The monkey is up in the tree. | 猴子在树上。
  A ___ climbs trees and loves bananas. | 猴子会爬树，还爱吃香蕉。

  rice | rice-food | 米饭 | n. | /raɪs/
  We have rice and fish today. | 我们今天吃米饭和鱼。
  I eat my ___ with chopsticks. | 我用筷子吃米饭。

  ear | ear-body | 耳朵 | n. | /ɪə/
  My cat has one black ear. | 我的猫有一只黑耳朵。
  I cannot hear you with this ___. | 我这只耳朵听不见你说话。

  teacher | teacher-school | 老师 | n. | /ˈtiːtʃə/
  Our teacher is very kind. | 我们的老师很和气。
  The ___ writes on the board for the class. | 老师在黑板上给全班写字。

  coat | coat-clothes | 外套 | n. | /kəʊt/
  This coat is very warm. | 这件外套很暖和。
  My winter ___ has two big pockets. | 我冬天的外套有两个大口袋。

  panda | panda-animal | 熊猫 | n. | /ˈpændə/
  The panda is sleeping. | 熊猫在睡觉。
  A ___ is black and white and eats bamboo. | 熊猫黑白相间，吃竹子。

  brother | brother-family | 哥哥；弟弟 | n. | /ˈbrʌðə/
  My brother plays football. | 我哥哥踢足球。
  He is my little ___. We have the same father. | 他是我弟弟，我们是同一个爸爸。

  desk | desk-school | 书桌 | n. | /desk/
  My pen is on the desk. | 我的笔在书桌上。
  I sit at my ___ and write. | 我坐在书桌前写字。

  eye | eye-body | 眼睛 | n. | /aɪ/
  This dog has one blue eye. | 这只狗有一只蓝眼睛。
  Close one ___ and look at me. | 闭上一只眼睛，看着我。

  banana | banana-fruit | 香蕉 | n. | /bəˈnɑːnə/
  I eat a banana after lunch. | 我午饭后吃一根香蕉。
  An apple is round, but a ___ is long and yellow. | 苹果是圆的，香蕉却又长又黄。

  snow | snow-weather | 雪 | n. | /snəʊ/
  Look at the snow on the trees! | 看，树上有雪！
  In winter we play in the white ___. | 冬天，我们在白白的雪里玩。

  shoe | shoe-clothes | 鞋子 | n. | /ʃuː/
  There is a stone in my shoe. | 我的鞋子里有一颗石子。
  I have a ___ on one foot. Where is the other one? | 我一只脚上穿着鞋子，另一只鞋在哪儿？

  horse | horse-animal | 马 | n. | /hɔːs/
  This horse runs very fast. | 这匹马跑得很快。
  She rides her white ___ on the farm. | 她在农场里骑着她的白马。

  mouth | mouth-body | 嘴巴 | n. | /maʊθ/
  Open your mouth, please. | 请张开嘴巴。
  Do not talk with food in your ___. | 嘴巴里有食物时不要说话。

  baby | baby-person | 宝宝 | n. | /ˈbeɪbi/
  The baby is crying. | 宝宝在哭。
  My little sister is a ___. She cannot walk or talk. | 我妹妹还是个宝宝，不会走路，也不会说话。

  head | head-body | 头 | n. | /hed/
  The ball hit me on the head. | 球打到了我的头。
  I wear a hat on my ___. | 我头上戴着帽子。

  bed | bed-sleep | 床 | n. | /bed/
  The cat is under the bed. | 猫在床下面。
  There is a ___ in my room. I sleep in it. | 我的房间里有一张床，我在上面睡觉。

  foot | foot-body | 脚 | n. | /fʊt/
  I kick the ball with my foot. | 我用脚踢球。
  This shoe is for your left ___. | 这只鞋是穿在左脚上的。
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

  thirsty | thirsty-feeling | 口渴的 | adj. | /ˈθɜːsti/
  I am always thirsty after football. | 踢完足球，我总是很口渴。
  Can I have some water? I am ___. | 能给我点水吗？我口渴了。

  purple | purple-colour | 紫色的 | adj. | /ˈpɜːpl/
  She has a purple bag. | 她有一个紫色的包。
  Red and blue together make ___. | 红色和蓝色混在一起，就是紫色。

  angry | angry-feeling | 生气的 | adj. | /ˈæŋɡri/
  Please don't be angry with me. | 请别生我的气。
  He broke my phone, and I was very ___. | 他弄坏了我的手机，我非常生气。

  windy | windy-weather | 刮风的 | adj. | /ˈwɪndi/
  It is often windy by the sea. | 海边经常刮风。
  It is ___ today. My hat is flying away! | 今天刮风，我的帽子要飞走了！

  warm | warm-temperature | 暖和的 | adj. | /wɔːm/
  It is warm in the kitchen. | 厨房里很暖和。
  This thick coat keeps me ___ in winter. | 冬天，这件厚外套让我很暖和。

  brown | brown-colour | 棕色的 | adj. | /braʊn/
  My dog has brown eyes. | 我的狗有一双棕色的眼睛。
  The colour of chocolate is ___. | 巧克力的颜色是棕色的。

  afraid | afraid-feeling | 害怕的 | adj. | /əˈfreɪd/
  Don't be afraid. The dog is friendly. | 别害怕，这只狗很友好。
  My little brother is ___ of the dark. | 我弟弟怕黑。

  cloudy | cloudy-weather | 多云的 | adj. | /ˈklaʊdi/
  It is cloudy this morning. | 今天早上多云。
  It is ___, so we cannot see the stars. | 今晚多云，所以看不见星星。

  tired | tired-feeling | 累的 | adj. | /ˈtaɪəd/
  I am tired after work. | 下班后我很累。
  I did not sleep last night, so I am very ___ now. | 我昨晚没睡觉，所以现在很累。

  wear | wear-clothes | 穿；戴 | v. | /weə/
  I wear a hat in summer. | 我夏天戴帽子。
  What will you ___ to the party, the red dress or the blue one? | 你穿什么去聚会，红裙子还是蓝裙子？

  find | find-look-for | 找到 | v. | /faɪnd/
  I can't find my keys. | 我找不到钥匙了。
  He looked everywhere, but he could not ___ his other shoe. | 他到处都看了，还是没找到另一只鞋。

  cook | cook-meal | 做饭 | v. | /kʊk/
  My father can cook very well. | 我爸爸很会做饭。
  I like to ___ for my family in our new kitchen. | 我喜欢在新厨房里给家人做饭。

  answer | answer-question | 回答 | v. | /ˈɑːnsə/
  Please answer my question. | 请回答我的问题。
  Listen to the question first, and then ___ it. | 先听问题，再回答。

  laugh | laugh-happy | 笑 | v. | /lɑːf/
  They talk and laugh all evening. | 他们整晚又说又笑。
  This joke is so funny. It always makes me ___. | 这个笑话太好笑了，每次都让我笑。

  buy | buy-shop | 买 | v. | /baɪ/
  I want to buy a new bike. | 我想买一辆新自行车。
  We have no milk. Please ___ some at the shop. | 我们没有牛奶了，请去商店买一些。

  uncle | uncle-family | 叔叔；舅舅 | n. | /ˈʌŋkl/
  My uncle lives in Shanghai. | 我叔叔住在上海。
  My father's brother is my ___. | 我爸爸的弟弟是我叔叔。

  soup | soup-food | 汤 | n. | /suːp/
  The soup is too hot. | 汤太烫了。
  He eats his tomato ___ with a spoon. | 他用勺子喝番茄汤。

  elephant | elephant-animal | 大象 | n. | /ˈelɪfənt/
  The elephant is drinking from the river. | 大象在河边喝水。
  An ___ is a very big animal with a long nose. | 大象是一种鼻子很长的大动物。

  homework | homework-school | 作业 | n. | /ˈhəʊmwɜːk/
  I do my homework after dinner. | 我晚饭后做作业。
  The teacher gives us ___ to do after school. | 老师给我们布置了放学后做的作业。

  trousers | trousers-clothes | 裤子 | n. | /ˈtraʊzəz/
  These trousers are too long for me. | 这条裤子对我来说太长了。
  His ___ are so short that we can see his socks. | 他的裤子太短，袜子都露出来了。

  shoulder | shoulder-body | 肩膀 | n. | /ˈʃəʊldə/
  She has a big bag on her shoulder. | 她肩膀上背着一个大包。
  The bird sat on my ___, next to my ear. | 鸟停在我的肩膀上，就在耳朵旁边。

  library | library-place | 图书馆 | n. | /ˈlaɪbrəri/
  The library closes at six. | 图书馆六点关门。
  I go to the ___ to read and borrow books. | 我去图书馆看书、借书。

  noodles | noodles-food | 面条 | n. | /ˈnuːdlz/
  I had noodles for lunch. | 我午饭吃了面条。
  It is hard to eat long ___ with a spoon. | 用勺子吃长长的面条很难。

  tiger | tiger-animal | 老虎 | n. | /ˈtaɪɡə/
  The tiger is asleep under a tree. | 老虎在树下睡着了。
  A ___ looks like a very big cat. | 老虎看起来像一只很大的猫。

  tooth | tooth-body | 牙齿 | n. | /tuːθ/
  My brother lost a tooth yesterday. | 我弟弟昨天掉了一颗牙齿。
  The dentist looked at my bad ___. | 牙医看了看我那颗坏牙齿。

  sweater | sweater-clothes | 毛衣 | n. | /ˈswetə/
  My grandmother made this sweater. | 这件毛衣是我奶奶织的。
  My wool ___ is warm, but it is too big for me. | 我的羊毛毛衣很暖和，但是太大了。

  classroom | classroom-school | 教室 | n. | /ˈklɑːsruːm/
  There are thirty desks in our classroom. | 我们的教室里有三十张书桌。
  The teacher comes into our ___, and the lesson begins. | 老师走进我们的教室，开始上课。

  vegetable | vegetable-food | 蔬菜 | n. | /ˈvedʒtəbl/
  Which vegetable do you like best? | 你最喜欢哪种蔬菜？
  A carrot is a ___, not a fruit. | 胡萝卜是蔬菜，不是水果。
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
