// One example for each starter word: term, sentence and translation, in the order of the starter packs.

export const exampleRows = `cat|The cat is sleeping on my bed.|猫正在我的床上睡觉。
dog|Our dog likes to run in the park.|我们的狗喜欢在公园里跑。
bird|A little bird is singing outside.|一只小鸟在外面唱歌。
fish|Look, the fish is swimming!|看，鱼在游泳！
apple|This apple is red and sweet.|这个苹果又红又甜。
milk|I drink a glass of milk every day.|我每天喝一杯牛奶。
water|Can I have some water, please?|请给我一些水好吗？
sun|The sun is warm today.|今天的太阳暖洋洋的。
tree|Let's sit under the big tree.|我们坐到大树下吧。
ball|Throw the ball to me!|把球扔给我！
morning|I get up at seven in the morning.|我早上七点起床。
breakfast|We have eggs for breakfast.|我们早餐吃鸡蛋。
school|I walk to school with my sister.|我和姐姐一起走路上学。
teacher|Our teacher tells good stories.|我们的老师很会讲故事。
friend|My best friend lives next door.|我最好的朋友住在隔壁。
book|This book has lots of pictures.|这本书里有很多图画。
read|I like to read before bed.|我喜欢在睡前阅读。
play|Can we play outside after lunch?|午饭后我们能出去玩吗？
family|My family eats dinner together.|我们一家人一起吃晚饭。
sleep|Turn off the light and go to sleep.|关灯睡觉吧。
explore|Let's explore the island on foot.|我们徒步探索这座岛吧。
journey|The journey takes two days by train.|这段旅程坐火车要两天。
forest|Many animals live in the forest.|许多动物生活在森林里。
ocean|Whales swim far across the ocean.|鲸在海洋里游得很远。
weather|What will the weather be like tomorrow?|明天天气会怎么样？
brave|It was brave of you to try again.|你肯再试一次，真勇敢。
imagine|Close your eyes and imagine a blue sea.|闭上眼，想象一片蓝色的海。
describe|Can you describe what you saw?|你能描述一下看到了什么吗？
choose|You can choose one of these hats.|你可以从这些帽子里选一顶。
share|I will share my cake with you.|我会和你分享我的蛋糕。
discover|Scientists discover new insects every year.|科学家每年都发现新的昆虫。
observe|We observe the moon on clear nights.|我们在晴朗的夜晚观察月亮。
experiment|We did an experiment with ice and salt.|我们用冰和盐做了一个实验。
energy|Plants get energy from sunlight.|植物从阳光中获得能量。
planet|Earth is the third planet from the sun.|地球是离太阳第三近的行星。
reason|Tell me the reason for your choice.|告诉我你这样选的理由。
compare|Let's compare these two leaves.|我们来比较这两片叶子。
solve|We can solve this problem together.|我们可以一起解决这个问题。
invent|She wants to invent a flying bike.|她想发明一辆会飞的自行车。
protect|Helmets protect our heads when we fall.|摔倒时，头盔能保护头部。
welcome|We all went to the door to welcome her.|我们都到门口去欢迎她。
help|Could you help me with this bag?|你能帮我拿一下这个包吗？
order|I'd like to order a bowl of noodles.|我想点一碗面。
price|Does the price include breakfast?|这个价格包含早餐吗？
ticket|I need a ticket for the next train.|我要一张下一班火车的票。
station|How far is the station from here?|车站离这里有多远？
borrow|May I borrow your pen for a minute?|我能借用一下你的笔吗？
arrive|What time does the bus arrive?|公交车几点到？
invite|Let's invite the neighbours to dinner.|我们邀请邻居来吃晚饭吧。
busy|Sorry, I'm busy this afternoon.|抱歉，我今天下午很忙。
explain|Could you explain that one more time?|你能再解释一遍吗？
suggest|I suggest that we leave early.|我建议我们早点出发。
agree|I agree with you about the plan.|关于这个计划，我同意你的看法。
opinion|In my opinion, the book is better.|依我看，这本书更好。
example|Can you give me an example?|你能给我举个例子吗？
detail|She remembers every detail of the trip.|她记得那次旅行的每个细节。
discuss|Let's discuss it at the next meeting.|我们下次开会时再讨论吧。
prefer|I prefer tea to coffee.|比起咖啡，我更喜欢茶。
clarify|Let me clarify what I meant.|让我把自己的意思说清楚。
respond|How did he respond to your question?|他是怎么回应你的问题的？
research|Her research is about sleep and memory.|她的研究与睡眠和记忆有关。
evidence|There is no evidence for this claim.|这个说法没有证据支持。
method|This method saves a lot of time.|这种方法能节省很多时间。
theory|The results support his theory.|这些结果支持他的理论。
source|Always check the source of a quotation.|一定要核对引文的出处。
concept|Zero is a hard concept for young children.|零对幼儿来说是个难懂的概念。
define|First, we need to define the key terms.|首先，我们要给关键术语下定义。
indicate|The figures indicate that prices are rising.|这些数字表明物价正在上涨。
significant|We saw a significant rise in test scores.|我们看到考试成绩显著提高。
conclusion|Both teams reached the same conclusion.|两个团队得出了相同的结论。
assumption|The whole plan rests on one assumption.|整个计划都基于一个假设。
perspective|Try to see it from a child's perspective.|试着从孩子的视角看这件事。
evaluate|We must evaluate the risks before we act.|行动之前，我们必须评估风险。
justify|Can the results justify such a high cost?|成果能证明如此高的花费合理吗？
imply|Her words seemed to imply that I was wrong.|她的话似乎在暗示我错了。
bias|A judge must hear both sides without bias.|法官必须不带偏见地听取双方。
ambiguous|The question is ambiguous, so please reword it.|这个问题有歧义，请换个说法。
coherent|Link your points into a coherent argument.|把各个要点连成连贯的论证。
contradict|The new findings contradict the old report.|新的发现与旧报告相矛盾。
consequence|Flooding is one consequence of clearing forests.|洪水是砍伐森林的后果之一。`;
