// For unit tests: a video element with a film of one minute, which runs on the fake clock.

const STEP = 10;
const DURATION = 60;

export const addRunningFilm = () => {
  const video = document.body.appendChild(document.createElement('video'));
  const facts = { currentTime: 0, playbackRate: 1, readyState: 4, paused: true, ended: false, seeking: false };
  /** While `stalled` is true, a playing film stands still. */
  const film = { video, stalled: false };
  const tell = (type: string) => video.dispatchEvent(new Event(type));
  const tellSoon = (type: string) => setTimeout(() => tell(type));

  for (const name of Object.keys(facts) as (keyof typeof facts)[]) {
    Object.defineProperty(video, name, {
      get: () => facts[name],
      set: (value) => {
        Object.assign(facts, { [name]: value });
      },
    });
  }
  video.src = '/film.mp4';
  video.pause = () => {
    if (!facts.paused) tellSoon('pause');
    facts.paused = true;
  };
  video.play = async () => {
    Object.assign(facts, { paused: false, ended: false });
    tell('play');
    if (!facts.paused) tellSoon('playing');
  };
  video.load = () => {
    Object.assign(facts, { currentTime: 0, playbackRate: 1, readyState: 0, paused: true });
    setTimeout(() => {
      if (!video.getAttribute('src')) return;
      facts.readyState = 4;
      tell('loadedmetadata');
    });
  };
  // As in a browser, a new address makes the element load.
  Object.defineProperty(video, 'src', {
    set: (address: string) => {
      video.setAttribute('src', address);
      video.load();
    },
  });
  setInterval(() => {
    if (facts.paused || film.stalled || facts.readyState === 0) return;
    facts.currentTime = Math.min(DURATION, facts.currentTime + (facts.playbackRate * STEP) / 1000);
    if (facts.currentTime < DURATION) return;
    Object.assign(facts, { paused: true, ended: true });
    tell('pause');
    tell('ended');
  }, STEP);
  return film;
};
