// When the web view's own voice has finished speaking.

/** Chromium 83 reports an end also when it has no voice at all, for a speech that never began. */
export const onSpeechEnd = (utterance: SpeechSynthesisUtterance, ended: (heard: boolean) => void): void => {
  let begun = false;
  utterance.onstart = () => (begun = true);
  utterance.onend = () => ended(begun || speechSynthesis.getVoices().length > 0);
};
