// The last events of recording and playback, for whoever debugs a device. Nothing reads, sends or shows them.

const KEPT_EVENTS = 100;

/** Names, times and counts only: no sentence, address or account data belongs here. */
type Detail = Record<string, string | number | boolean>;

declare global {
  interface Window {
    __qlwMediaDiagnostics?: Detail[];
  }
}

export const tracePractice = (event: string, detail: Detail = {}): void => {
  if (typeof window === 'undefined') return;
  const events = (window.__qlwMediaDiagnostics ??= []);
  events.push({ at: Date.now(), event, ...detail });
  if (events.length > KEPT_EVENTS) events.shift();
};
