// The window globals through which the front end reaches the Android host. They exist only inside that host.
// A method does not catch: its caller reports the failure. The host answers by window events, never by a result.

/** Injected by the host. */
export interface NativeHost {
  send(token: string, action: string, json: string): void;
  mediaVolume(token: string): number;
}

interface DownloadRequest {
  readonly id: string;
  readonly url: string;
  readonly fileName: string;
  readonly kind: 'document' | 'media';
  readonly expiresAt: number;
  readonly headers: Readonly<Record<string, string>>;
}

/** Position, duration and the time left on the sleep timer are whole milliseconds. */
type ReportListening = (
  token: string,
  title: string,
  position: number,
  duration: number,
  sleep: number,
  revision: number,
) => void;

interface Facades {
  BcnDownloads: { save(request: DownloadRequest): void; cancel(request: { readonly id: string }): void };
  BcnThemeChrome: { setTheme(theme: string): void };
  BcnPlayerChrome: { setFullscreen(active: unknown): void };
  BcnVoice: { mediaVolume(): number; speak(id: string, text: string): void; stop(id: string): void };
  BcnListening: { setState: ReportListening; setAudioState: ReportListening; stop(token: string): void };
}

declare global {
  interface Window extends Partial<Facades> {
    QlwNativeHost?: NativeHost;
    __qlwAndroidBridge?: boolean;
  }
}

/** The host, with the bridge token already applied. */
export interface Channel {
  send(action: string, record?: object): void;
  mediaVolume(): number;
}

export const createFacades = ({ send, mediaVolume }: Channel, setTheme: (theme: string) => void): Facades => {
  const reportListening =
    (action: string): ReportListening =>
    (token, title, position, duration, sleep, revision) =>
      send(action, { token, title, position, duration, sleep, revision });

  return {
    BcnDownloads: {
      save: (request) => send('download-save', request),
      cancel: (request) => send('download-cancel', request),
    },
    BcnThemeChrome: { setTheme },
    BcnPlayerChrome: { setFullscreen: (active) => send('fullscreen', { active: active === true }) },
    BcnVoice: {
      mediaVolume,
      speak: (id, text) => send('speak', { id, text }),
      stop: (id) => send('voice-stop', { id }),
    },
    BcnListening: {
      setState: reportListening('listen'),
      setAudioState: reportListening('listen-audio'),
      stop: (token) => send('listen-stop', { token }),
    },
  };
};
