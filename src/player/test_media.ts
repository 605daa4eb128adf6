// For unit tests: makes a media element load at once, and move only when told to.

export const fakeMedia = (media: HTMLMediaElement, duration = 60) => {
  // Shared by the accessors below and the caller, who may change it directly without sending an
  // event.
  const facts = {
    duration,
    currentTime: 0,
    readyState: 0,
    paused: true,
    ended: false,
    error: null as object | null,
  };
  const happen = (type: string, changes: Partial<typeof facts> = {}) => {
    Object.assign(facts, changes);
    media.dispatchEvent(new Event(type));
  };
  // Own accessors on the element hide those of its prototype, which makes read-only properties
  // such as `duration` and `paused` settable.
  for (const name of Object.keys(facts) as (keyof typeof facts)[]) {
    Object.defineProperty(media, name, {
      get: () => facts[name],
      set: (value) => {
        Object.assign(facts, { [name]: value });
      },
    });
  }
  // The event is sent before `load` returns, so listeners must be attached before it is called.
  media.load = () => happen('loadedmetadata', { readyState: 4, currentTime: 0, ended: false, error: null });
  media.play = async () => happen('playing', { paused: false });
  media.pause = () => facts.paused || happen('pause', { paused: true });
  return { facts, happen };
};
