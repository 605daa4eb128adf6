// Browser locks, by which the pages of one browser can see what another that still lives has in hand.

/** The browser releases the lock however the page ends. False in a browser without locks. */
export const lockForLife = (locks: LockManager | undefined, name: string): Promise<boolean> =>
  new Promise((resolve) => {
    const hold = () => {
      resolve(true);
      return new Promise(() => {});
    };
    if (locks) locks.request(name, hold).catch(() => resolve(false));
    else resolve(false);
  });

/** The names of the locks that are held. Undefined where the browser cannot say. */
export const heldLocks = async (locks: LockManager | undefined): Promise<unknown[] | undefined> =>
  locks?.query().then(
    ({ held }) => held?.map(({ name }) => name),
    () => undefined,
  );
