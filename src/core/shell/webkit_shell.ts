// Messages to the iOS-style shell, which listens under these names. Other hosts have no such listeners.

type ShellListener = 'quillonStartup' | 'quillonAppearance' | 'quillonAudio' | 'quillonDownloads' | 'quillonMediaCache';

declare global {
  interface Window {
    webkit?: { messageHandlers?: Partial<Record<ShellListener, { postMessage: (message: unknown) => unknown }>> };
  }
}

export const shellListener = (listener: ShellListener) => window.webkit?.messageHandlers?.[listener];

export const tellShell = (listener: ShellListener, message: string | object): void => {
  try {
    shellListener(listener)?.postMessage(message);
  } catch {
    // The page expects nothing in return, so it goes on without the shell.
  }
};
