// Opening and closing an audio context, which neither a recording nor a melody may leave behind.

/** Call it inside a tap, or the context stays suspended. Whoever needs it running waits for `resume` once more. */
export const openAudioContext = (): AudioContext => {
  const context = new AudioContext();
  context.resume().catch(() => {});
  return context;
};

export const closeAudioContext = (context: AudioContext | undefined): void => {
  if (context && context.state !== 'closed') context.close().catch(() => {});
};
