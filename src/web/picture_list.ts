// The pictures that markup refers to, built into the script. To add one, put its drawing into assets/ and a line here.
// What is large or rarely seen goes into assets/served/ instead, which is served under "assets/".

/** Asset path to file in assets/. A path may end in .png or .webp and hold a drawing: only the address counts. */
export const builtInPictures: Readonly<Record<string, string>> = {
  'assets/brand/zerin-english-academy-logo.png': 'logo-home.svg',
  // The static opening screen needs this picture before the script has come, so it is in assets/served/ as well.
  'assets/v3/cream/logo.png': 'avatars/island.svg',

  'assets/v3/A/cat_sit.png': 'avatars/sit.svg',
  'assets/v3/A/cat_guide.png': 'avatars/guide.svg',
  'assets/v3/A/cat_listen.png': 'avatars/music.svg',
  'assets/v3/A/cat_rest.png': 'avatars/rest.svg',
  'assets/v3/learning-cats/watch.png': 'avatars/watch.svg',
  'assets/v3/learning-cats/understand.png': 'avatars/understand.svg',
  'assets/v3/learning-cats/listen.png': 'avatars/listen.svg',
  'assets/v3/learning-cats/read.png': 'avatars/read.svg',
  'assets/v3/learning-cats/write.png': 'avatars/write.svg',
  'assets/v3/learning-cats/think.png': 'avatars/think.svg',
  'assets/v3/avatars/wave.webp': 'avatars/wave.svg',
  'assets/v3/avatars/reader.webp': 'avatars/reader.svg',
  'assets/v3/avatars/listener.webp': 'avatars/listener.svg',
  'assets/v3/avatars/speaker.webp': 'avatars/speaker.svg',
  'assets/v3/avatars/explorer.webp': 'avatars/explorer.svg',
  'assets/v3/avatars/artist.webp': 'avatars/artist.svg',
  'assets/v3/avatars/dreamer.webp': 'avatars/dreamer.svg',
  'assets/v3/avatars/companion.webp': 'avatars/companion.svg',

  'assets/v3/controls/cat-point-left-v1.png': 'control-back.svg',
  'assets/v3/controls/cat-point-right-v1.png': 'control-next.svg',
  'assets/v3/today98/slow.webp': 'slow.svg',
  'assets/cat-ui/cat-proud.png': 'cat-proud.svg',
  'assets/cat-ui/cat-hero.png': 'cat-hero.svg',

  'assets/v3/library-frames/all.webp': 'group-all.svg',
  'assets/v3/library-frames/news.webp': 'group-news.svg',
  'assets/v3/library-frames/science.webp': 'group-science.svg',
  'assets/v3/library-frames/culture.webp': 'group-culture.svg',
  'assets/v3/library-frames/interview.webp': 'group-interview.svg',
  'assets/v3/library-frames/insight.webp': 'group-insight.svg',
  'assets/v3/library-frames/podcast.webp': 'group-podcast.svg',
  'assets/v3/library-frames/slow.webp': 'group-slow.svg',
  'assets/v3/library-frames/drama.webp': 'group-drama.svg',
};

export const dataAddressOf = (drawing: string): string => `data:image/svg+xml;base64,${btoa(drawing)}`;
