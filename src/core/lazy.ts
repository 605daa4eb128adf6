// Values that are made when they are first asked for, so that a page which never needs one does no work for it.

export const lazy = <Value>(make: () => Value): (() => Value) => {
  let made: { value: Value } | undefined;
  return () => (made ??= { value: make() }).value;
};
