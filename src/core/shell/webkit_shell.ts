// Messages to the iOS-style shell, which listens under three names. Other hosts have no such listeners.

type ShellListener = 'quillonStartup' | 'quillonAppearance' | 'quillonAudio';

declare global {
  interface Window {
    webkit?: { messageHandlers?: Partial<Record<ShellListener, { postMessage: (message: unknown) => void }>> };
  }
}

export const tellShell = (listener: ShellListener, message: string | object): void => {
  try {
    window.webkit?.messageHandlers?.[listener]?.postMessage(message);
  } catch {
    // The page expects nothing in return, so it goes on without the shell.
  }
};
