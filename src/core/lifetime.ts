// Listeners and timers that return their own stop, and the owner that collects them for a widget.

export type Dispose = () => void;

/** Listens for each of the blank-separated event `types`. Name the event's type on the handler's parameter. */
export const listen = <Heard extends Event = Event>(
  target: EventTarget,
  types: string,
  handler: (event: Heard) => void,
  options?: { capture?: boolean; passive?: boolean; once?: boolean },
): Dispose => {
  const names = types.split(' ');
  for (const name of names) target.addEventListener(name, handler as EventListener, options);
  return () => {
    for (const name of names) target.removeEventListener(name, handler as EventListener, options);
  };
};

export const after = (delay: number, work: () => void): Dispose => {
  const timer = setTimeout(work, delay);
  return () => clearTimeout(timer);
};

export const every = (interval: number, work: () => void): Dispose => {
  const timer = setInterval(work, interval);
  return () => clearInterval(timer);
};

export const nextFrame = (work: () => void): Dispose => {
  const frame = requestAnimationFrame(work);
  return () => cancelAnimationFrame(frame);
};

/** For what the learner need not wait for. A timer that is set in a frame fires when that frame has been drawn. */
export const afterPaint = (work: () => void): Dispose => {
  let stop = nextFrame(() => (stop = after(0, work)));
  return () => stop();
};

const TURN = 8;

/** Works through a long list in short turns, between which the page can answer the learner. */
export const inTurns = <Item>(items: readonly Item[], work: (item: Item) => unknown): Dispose => {
  let done = 0;
  const turn = () => {
    const end = performance.now() + TURN;
    while (done < items.length && performance.now() < end) work(items[done++]!);
    if (done < items.length) stop = after(0, turn);
  };
  let stop = after(0, turn);
  return () => stop();
};

export const wait = (delay: number): Promise<void> => new Promise((resolve) => after(delay, resolve));

export interface Lifetime {
  readonly ended: boolean;
  /** Aborts the requests that carry it when the lifetime ends. */
  readonly signal: AbortSignal;
  /** Stops run in the order of their arrival; one that arrives after the end runs at once. Returns an early stop. */
  add: (stop: Dispose) => Dispose;
  listen: typeof listen;
  after: typeof after;
  every: typeof every;
  nextFrame: typeof nextFrame;
  afterPaint: typeof afterPaint;
  end: Dispose;
}

export const createLifetime = (): Lifetime => {
  const controller = new AbortController();
  const stops = new Set<Dispose>();

  const add = (stop: Dispose): Dispose => {
    const stopOnce = () => {
      if (stops.delete(stopOnce)) stop();
    };
    stops.add(stopOnce);
    if (controller.signal.aborted) stopOnce();
    return stopOnce;
  };

  // What has fired is forgotten, or a widget that lives for hours would hoard its spent timers.
  const once = (start: (fire: () => void) => Dispose, work: () => void): Dispose => {
    const stop = add(
      start(() => {
        stop();
        work();
      }),
    );
    return stop;
  };

  return {
    get ended() {
      return controller.signal.aborted;
    },
    signal: controller.signal,
    add,
    listen: (target, types, handler, options) => add(listen(target, types, handler, options)),
    after: (delay, work) => once((fire) => after(delay, fire), work),
    every: (interval, work) => add(every(interval, work)),
    nextFrame: (work) => once(nextFrame, work),
    afterPaint: (work) => once(afterPaint, work),
    end: () => {
      controller.abort();
      for (const stop of stops) stop();
    },
  };
};

/** For a save that would hold up what is being drawn. A hidden page may be ended before its next task. */
export const saveSoon = (lifetime: Lifetime, save: () => void): void => {
  if (document.hidden) save();
  else lifetime.after(0, save);
};

/** A place for one running thing at a time, such as a timer that is set anew or the widget of the current screen. */
export interface Slot {
  readonly filled: boolean;
  /** Stops what was there before. */
  hold: (stop: Dispose | undefined) => void;
  clear: Dispose;
}

export const createSlot = (): Slot => {
  let held: Dispose | undefined;
  const replace = (next?: Dispose) => {
    const previous = held;
    held = next;
    previous?.();
  };
  return {
    get filled() {
      return held !== undefined;
    },
    hold: replace,
    clear: () => replace(),
  };
};

/** However often the result is called before `start` lets the work begin, it is done once. */
export const gather = (start: (work: () => void) => Dispose, work: () => void): (() => void) => {
  const pending = createSlot();
  const run = () => {
    pending.clear();
    work();
  };
  return () => {
    if (!pending.filled) pending.hold(start(run));
  };
};
