// Values that are made when they are first asked for, so that a page which never needs one does no work for it.

export const lazy = <Value>(make: () => Value): (() => Value) => {
  let made: { value: Value } | undefined;
  return () => (made ??= { value: make() }).value;
};

/** Works a fact out once for each record. It lasts as long as the record, so it must rest on members that stay. */
export const remembered = <Subject extends object, Fact>(derive: (subject: Subject) => Fact) => {
  const facts = new WeakMap<Subject, Fact>();
  return (subject: Subject): Fact => {
    let fact = facts.get(subject);
    if (fact === undefined) facts.set(subject, (fact = derive(subject)));
    return fact;
  };
};
