// The address of a module that is no part of the script.

/** A browser remembers that a module has failed, and asks again only under another address. */
export const createModuleAddress = () => {
  let failures = 0;
  return {
    of: (file: string): string => new URL(failures ? `${file}?attempt=${failures}` : file, document.baseURI).href,
    noteFailure: (): void => {
      failures += 1;
    },
  };
};
