// The reading questions of band 2: events and reasons.

import type { ReadingItem } from '../item';

/**
 * Holds short reading passages, each with a single question on order of events, reason, detail,
 * main idea or word meaning. The fitting answer is the first option throughout and nothing else
 * records it, so keep it first when editing. Passage and options depend on each other: in r2-07 an
 * adult pays $10, a child of four goes free and Saturday has no half price, giving $10, while $15
 * wrongly adds a child ticket and $5 wrongly applies the Monday rate. Sequence passages may tell
 * events out of order, as r2-01 does with "had gone back". Vocabulary prompts quote a word that
 * must stay in the passage.
 */
export const readingBand2: readonly ReadingItem[] = [
  {
    id: 'r2-01',
    band: 2,
    skill: 'sequence',
    passage:
      'Nina missed the early bus because she had gone back home for her phone. She took a taxi instead, and on the way she called her boss to say sorry.',
    prompt: 'What did Nina do first?',
    options: [
      'She went back for her phone.',
      'She missed the early bus.',
      'She got into a taxi.',
      'She called her boss.',
    ],
  },
  {
    id: 'r2-02',
    band: 2,
    skill: 'detail',
    passage:
      "The pool will be closed from Monday to Wednesday for cleaning. Members may use the gym as usual. Tuesday's swimming lessons will move to Friday.",
    prompt: 'What can members do on Tuesday?',
    options: ['Exercise in the gym', 'Take a swimming lesson', 'Swim in the evening', 'Help to clean the pool'],
  },
  {
    id: 'r2-03',
    band: 2,
    skill: 'gist',
    passage:
      'When Leo moved to the city, he knew nobody and spent his weekends alone. Then he joined a running club. Now he has so many invitations that he has to refuse some.',
    prompt: 'What is the text mainly about?',
    options: ['How Leo made friends', 'Why Leo moved away', 'How Leo won a race', 'Why Leo likes being alone'],
  },
  {
    id: 'r2-04',
    band: 2,
    skill: 'reason',
    passage:
      'Sara wanted the red bike, which was the fastest in the shop. In the end she chose the grey one. It cost the same, but it was light enough to carry up to her flat.',
    prompt: 'Why did Sara choose the grey bike?',
    options: ['It was easier to carry.', 'It was cheaper.', 'It was faster.', 'It was a nicer colour.'],
  },
  {
    id: 'r2-05',
    band: 2,
    skill: 'sequence',
    passage:
      'Wash the rice before you put it in the pot. Add water and boil it for ten minutes. Then turn off the heat, but leave the lid on for five more minutes before serving.',
    prompt: 'What should you do right after turning off the heat?',
    options: ['Keep the pot covered', 'Serve the rice', 'Add more water', 'Take the lid off'],
  },
  {
    id: 'r2-06',
    band: 2,
    skill: 'vocabulary',
    passage:
      'The path up the hill was so steep that we had to stop and rest every few minutes. Coming down was much quicker.',
    prompt: 'What does "steep" mean here?',
    options: ['Rising sharply', 'Very narrow', 'Wet and dirty', 'Hard to find'],
  },
  {
    id: 'r2-07',
    band: 2,
    skill: 'detail',
    passage:
      'Tickets cost $10 for adults and $5 for children. Children under six go free. On Mondays, all tickets are half price.',
    prompt: 'How much do one adult and a child of four pay on Saturday?',
    options: ['$10', '$15', '$5', '$7.50'],
  },
  {
    id: 'r2-08',
    band: 2,
    skill: 'reason',
    passage:
      'Many birds fly south in autumn. They could survive the cold, but the insects they eat disappear in winter, so they must look for them elsewhere.',
    prompt: 'Why do these birds fly south?',
    options: ['To find food', 'To escape the cold', 'To build nests', 'To avoid insects'],
  },
  {
    id: 'r2-09',
    band: 2,
    skill: 'gist',
    passage:
      'Grandpa used to say that phones were a waste of time. Then my sister moved to Canada. Now he calls her every evening and sends her photos of his garden.',
    prompt: 'What is the text mainly about?',
    options: [
      'Why Grandpa changed his mind',
      'Why the sister moved abroad',
      'How Grandpa grows his plants',
      'How phones waste our time',
    ],
  },
  {
    id: 'r2-10',
    band: 2,
    skill: 'vocabulary',
    passage:
      'These glasses are very fragile. Wrap each one in soft paper, and do not put anything heavy on top of the box.',
    prompt: 'What does "fragile" mean here?',
    options: ['Easy to break', 'Hard to clean', 'Heavy to carry', 'Cheap to buy'],
  },
  {
    id: 'r2-11',
    band: 2,
    skill: 'reason',
    passage:
      'Mark studied hard and knew all the answers. But he spent so long on the first question that the bell rang before he reached the last page, and he failed.',
    prompt: 'Why did Mark fail?',
    options: ['He ran out of time.', 'He had not studied.', 'He arrived too late.', 'He lost the last page.'],
  },
  {
    id: 'r2-12',
    band: 2,
    skill: 'sequence',
    passage:
      'Before Emma opened her own cafe, she worked in a hotel kitchen for five years. She had learned to cook from her uncle as a child. Last year she wrote a cookbook.',
    prompt: 'What did Emma do just before opening her cafe?',
    options: [
      'She worked in a hotel.',
      'She wrote a cookbook.',
      'She lived with her uncle.',
      'She went to cooking school.',
    ],
  },
  {
    id: 'r2-13',
    band: 2,
    skill: 'sequence',
    passage:
      'Tom locked the door and walked to the station. Only there did he notice that his ticket was still on the kitchen table. He ran home for it, and just caught the last train.',
    prompt: 'What did Tom do when he noticed that he had no ticket?',
    options: ['He went back home.', 'He bought another ticket.', 'He locked the door.', 'He waited at the station.'],
  },
  {
    id: 'r2-14',
    band: 2,
    skill: 'reason',
    passage:
      'Our neighbours have a swimming pool, but nobody uses it any more. The children have grown up and moved out, and the parents never learned to swim.',
    prompt: 'Why is the pool not used?',
    options: [
      'The children have left home.',
      'The water is too cold.',
      'The family has moved away.',
      'The parents are too busy.',
    ],
  },
  {
    id: 'r2-15',
    band: 2,
    skill: 'detail',
    passage:
      'The library lends books for three weeks and films for one. You can keep a book for another three weeks if nobody else is waiting for it.',
    prompt: 'When can you keep a book for longer?',
    options: [
      'When nobody else wants it',
      'When you also borrow a film',
      'When you have had it for a week',
      'When you pay a small amount',
    ],
  },
  {
    id: 'r2-16',
    band: 2,
    skill: 'gist',
    passage:
      'I used to buy my lunch every day. Last month I began to cook a little more each evening and take the rest to work. I have already saved enough for a weekend by the sea.',
    prompt: 'What is the text mainly about?',
    options: [
      'How the writer saves money',
      'How the writer spends weekends',
      'Where the writer eats lunch',
      'Why the writer changed jobs',
    ],
  },
  {
    id: 'r2-17',
    band: 2,
    skill: 'vocabulary',
    passage: 'The old chair looked weak, but it turned out to be sturdy: even my heavy uncle could stand on it.',
    prompt: 'What does "sturdy" mean here?',
    options: ['Strong', 'Comfortable', 'Expensive', 'Light'],
  },
  {
    id: 'r2-18',
    band: 2,
    skill: 'detail',
    passage:
      'On weekdays the last bus to the village leaves at ten. On Saturdays there is another one at midnight, but on Sundays the service ends at eight.',
    prompt: 'When does the last bus leave on Sunday?',
    options: ['At eight', 'At ten', 'At eleven', 'At midnight'],
  },
  {
    id: 'r2-19',
    band: 2,
    skill: 'reason',
    passage:
      'Julia has a beautiful voice, but she never sings in front of others. When she was eight, she forgot the words at a school concert, and everyone laughed.',
    prompt: 'Why does Julia not sing in public?',
    options: [
      'She once had a bad experience.',
      'Her voice is not good enough.',
      'Nobody has ever asked her.',
      'She has no time for concerts.',
    ],
  },
  {
    id: 'r2-20',
    band: 2,
    skill: 'sequence',
    passage:
      'Wash the wall the day before, and let it dry overnight. In the morning, cover the floor with newspaper. Then you can begin to paint, from the top to the bottom.',
    prompt: 'What should you do just before you begin to paint?',
    options: ['Cover the floor', 'Wash the wall', 'Let the wall dry', 'Buy a newspaper'],
  },
  {
    id: 'r2-21',
    band: 2,
    skill: 'gist',
    passage:
      'People say that my town is boring. It has no cinema and only two cafes. But I know everyone in my street, and I can be in the forest in five minutes. I would not live anywhere else.',
    prompt: 'What does the writer want to say?',
    options: [
      'I like living in a small town.',
      'My town needs a cinema.',
      'I would like to move to a city.',
      'My neighbours are boring.',
    ],
  },
  {
    id: 'r2-22',
    band: 2,
    skill: 'vocabulary',
    passage:
      'I was reluctant to try the fish, because it smelled strange. My friend had to ask me three times before I took a bite.',
    prompt: 'What does "reluctant" mean here?',
    options: ['Not willing', 'Very hungry', 'Quite proud', 'Too late'],
  },
  {
    id: 'r2-23',
    band: 2,
    skill: 'detail',
    passage:
      'The flat has two bedrooms and a small garden. It is on the ground floor, a short bus ride from the station. You may bring a pet, but smoking is not allowed.',
    prompt: 'What is true of the flat?',
    options: [
      'You may keep a dog there.',
      'It is at the top of the building.',
      'It has three bedrooms.',
      'It is next to the station.',
    ],
  },
  {
    id: 'r2-24',
    band: 2,
    skill: 'reason',
    passage:
      'Lessons at our school now begin at half past nine. The students sleep more and have better marks. Some parents are unhappy, though, because they start work at eight.',
    prompt: 'Why are some parents unhappy?',
    options: [
      'They must leave before their children do.',
      'Their children have worse marks.',
      'Their children sleep too little.',
      'They have to start work later.',
    ],
  },
];
