// The listening questions of band 2: events and reasons. After a change of what is said, run `npm run content`.

import { rms, slt, type ListeningItem } from '../item';

/**
 * Holds a fixed list of short spoken passages, each with a question and four options, typed so
 * that importers cannot add or remove items. No field marks the right answer: in every item it is
 * the first option, so keep it there when editing. Lines built with `rms` belong to the speaker
 * the prompts call a man, those with `slt` to a woman or girl, so swapping the helper breaks the
 * wording. Wrong options often reuse details from the lines, so a changed line can make one true.
 * In l2-02, 10:15 plus twenty minutes gives 10:35, while 10:15 is the planned time.
 */
export const listeningBand2: readonly ListeningItem[] = [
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
    id: 'l2-09',
    band: 2,
    skill: 'reason',
    lines: [
      slt('You are late again. Did you miss the bus?'),
      rms('No, I caught it. But I fell asleep, and went three stops too far.'),
    ],
    prompt: 'Why is the man late?',
    options: ['He missed his stop.', 'He missed the bus.', 'He got out of bed late.', 'He took the wrong bus.'],
  },
  {
    id: 'l2-10',
    band: 2,
    skill: 'sequence',
    lines: [
      slt(
        'I was going to cook as soon as I got home. But the dog needed a walk, so I did that first, and then my sister called.',
      ),
    ],
    prompt: 'What did the woman do first at home?',
    options: ['She took the dog out.', 'She cooked a meal.', 'She talked to her sister.', 'She gave the dog its food.'],
  },
  {
    id: 'l2-11',
    band: 2,
    skill: 'gist',
    lines: [
      rms(
        'Hi, Anna. I know we said we would meet on Thursday, but I have to see the doctor that day. Would Friday be all right instead?',
      ),
    ],
    prompt: 'Why is the man calling?',
    options: ['To change a plan', 'To book a doctor', 'To ask for advice', 'To check an address'],
  },
  {
    id: 'l2-12',
    band: 2,
    skill: 'detail',
    lines: [
      rms('Did you enjoy your week by the sea?'),
      slt('Well, it rained every day, and our room was tiny. But the people were so kind that I want to go back.'),
    ],
    prompt: 'What did the woman like about her holiday?',
    options: ['The local people', 'The fine weather', 'The hotel room', 'The quiet beach'],
  },
  {
    id: 'l2-13',
    band: 2,
    skill: 'sequence',
    lines: [
      slt(
        'Please fill in this form and take a seat. The nurse will call your name, and after that you will see the doctor.',
      ),
    ],
    prompt: 'What should the visitor do right after filling in the form?',
    options: ['Sit down and wait', 'See the doctor', 'Call the nurse', 'Go home'],
  },
  {
    id: 'l2-14',
    band: 2,
    skill: 'detail',
    lines: [
      rms(
        "Good news: the tickets for the match are cheaper than last year. Bad news: they are only sold online, and you can't buy more than four.",
      ),
    ],
    prompt: 'What is true of the tickets?',
    options: [
      'You can only buy them online.',
      'They cost more than last year.',
      'You have to buy four of them.',
      'They have all been sold.',
    ],
  },
  {
    id: 'l2-15',
    band: 2,
    skill: 'gist',
    lines: [
      slt(
        "Hi, it's Jane from number twelve. The postman left a parcel for you with me. I'm at home until six, if you want to come over.",
      ),
    ],
    prompt: 'Why is Jane calling?',
    options: [
      'She has something for her neighbour.',
      'She is waiting for a parcel.',
      'She wants to visit her neighbour.',
      'She has to go to the post office.',
    ],
  },
  {
    id: 'l2-16',
    band: 2,
    skill: 'reason',
    lines: [
      slt("You love Italian food. Why didn't you come to the restaurant with us?"),
      rms("I wanted to, but I had promised to look after my sister's children."),
    ],
    prompt: 'Why did the man not come?',
    options: [
      'He was looking after children.',
      'He does not like Italian food.',
      'He had eaten there before.',
      'His sister was ill.',
    ],
  },
  {
    id: 'l2-17',
    band: 2,
    skill: 'detail',
    lines: [
      rms('How is your new job?'),
      slt('The people are nice, and the pay is better. But I spend two hours a day on the train.'),
    ],
    prompt: 'What does the woman not like about her new job?',
    options: ['The long way to work', 'The low pay', 'The other people', 'The difficult work'],
  },
  {
    id: 'l2-18',
    band: 2,
    skill: 'detail',
    lines: [
      slt('When can we eat?'),
      rms(
        "The soup is ready, but let's wait for Dad. He is just parking the car. You could set the table until he comes.",
      ),
    ],
    prompt: 'What does the man ask the girl to do?',
    options: ['Set the table', 'Serve the soup', 'Park the car', 'Call her father'],
  },
  {
    id: 'l2-19',
    band: 2,
    skill: 'reason',
    lines: [
      rms(
        "I sold my television last year. It wasn't old, and I still love films. But every evening I sat down for ten minutes, and got up after three hours.",
      ),
    ],
    prompt: 'Why did the man sell his television?',
    options: [
      'He was watching too much.',
      'It no longer worked well.',
      'He had lost interest in films.',
      'He needed the money.',
    ],
  },
  {
    id: 'l2-20',
    band: 2,
    skill: 'detail',
    lines: [
      slt("I'd like to change this sweater. It's a present, and it's too big for me."),
      rms('We have a smaller one, but only in grey.'),
      slt("Then I'd rather have the money back."),
    ],
    prompt: 'What does the woman want in the end?',
    options: ['Her money back', 'A grey sweater', 'A bigger sweater', 'Another present'],
  },
  {
    id: 'l2-21',
    band: 2,
    skill: 'reason',
    lines: [
      slt('Is the lift broken again?'),
      rms("No, but they're using it to move furniture to the fourth floor. We'll have to take the stairs."),
    ],
    prompt: 'Why can they not use the lift?',
    options: [
      'Furniture is being moved in it.',
      'It has broken down again.',
      'It is being cleaned.',
      'It stops at the fourth floor.',
    ],
  },
  {
    id: 'l2-22',
    band: 2,
    skill: 'sequence',
    lines: [
      slt(
        'I flew to Rome on Friday and spent the weekend with my cousin. Then I took the train to Milan for a meeting, and flew home from there.',
      ),
    ],
    prompt: 'Where was the woman just before she flew home?',
    options: ['In Milan', 'In Rome', "At her cousin's house", 'At her office'],
  },
  {
    id: 'l2-23',
    band: 2,
    skill: 'gist',
    lines: [
      rms(
        'Attention, please. A little boy called Jamie is waiting at the information desk. He is four years old, and he is wearing a yellow jacket.',
      ),
    ],
    prompt: 'Why is the man speaking?',
    options: [
      "To reach the boy's parents",
      'To find a lost jacket',
      'To call a member of staff',
      'To wish the boy a happy birthday',
    ],
  },
  {
    id: 'l2-24',
    band: 2,
    skill: 'detail',
    lines: [
      rms('Did you like the book I lent you?'),
      slt(
        'The beginning was slow, and I guessed the ending. But the main character was so funny that I read it in two days.',
      ),
    ],
    prompt: 'What did the woman like about the book?',
    options: ['The main character', 'The surprising ending', 'The quick beginning', 'The beautiful pictures'],
  },
];
