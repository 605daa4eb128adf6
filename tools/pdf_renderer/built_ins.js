// What the PDF renderer takes for granted and Chromium 83 lacks. It runs in front of both its module and its worker.

const supply = (target, name, value) => {
  // `in` also sees inherited names, so a built-in version is kept. Properties defined this way are
  // not enumerable, so `for...in` over an array does not meet them.
  if (!(name in target)) Object.defineProperty(target, name, { value, writable: true, configurable: true });
};

function at(position) {
  // A missing or NaN position becomes 0. For three items, -1 becomes index 2.
  const index = Math.trunc(position) || 0;
  return this[index < 0 ? this.length + index : index];
}

function findLastIndex(fits, owner) {
  let index = this.length - 1;
  while (index >= 0 && !fits.call(owner, this[index], index, this)) index -= 1;
  return index;
}

function findLast(fits, owner) {
  // Without a match the index is -1, and reading that gives undefined.
  return this[findLastIndex.call(this, fits, owner)];
}

function replaceAll(sought, replacement) {
  const pattern =
    sought instanceof RegExp ? sought : new RegExp(`${sought}`.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'), 'g');
  return this.replace(pattern, replacement);
}

async function* chunks() {
  const reader = this.getReader();
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) yield next.value;
  } finally {
    // Also reached when the consumer leaves its loop early, so the stream does not stay locked.
    reader.releaseLock();
  }
}

// The second prototype is the one all typed arrays inherit from.
for (const list of [Array.prototype, Object.getPrototypeOf(Uint8Array.prototype)]) {
  supply(list, 'at', at);
  supply(list, 'findLast', findLast);
  supply(list, 'findLastIndex', findLastIndex);
}
supply(String.prototype, 'at', at);
supply(String.prototype, 'replaceAll', replaceAll);
supply(Object, 'hasOwn', (record, name) => Object.prototype.hasOwnProperty.call(record, name));
supply(ReadableStream.prototype, Symbol.asyncIterator, chunks);
