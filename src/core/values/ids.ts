// Identifiers: random ones, and the number that always stands for the same text.

/** A version 4 UUID. Chromium 83 cannot make one by itself, so it is put together from random bytes. */
export const createOperationId = (): string => {
  if (!globalThis.crypto?.getRandomValues) throw new Error('安全随机数不可用，请在安全连接中重试');
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = (bytes[6]! & 0x0f) | 0x40;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
};

/** For ids that only have to differ, and must come also where there is no cryptographic source. */
export const createLooseId = (): string => {
  try {
    return createOperationId();
  } catch {
    return `${Date.now()}-${Math.random().toString(36).slice(2)}`;
  }
};

/** 32-bit FNV-1a over the first code unit of each character. */
export const stableHash = (text = ''): number => {
  let hash = 0x811c9dc5;
  for (const character of text) hash = Math.imul(hash ^ character.charCodeAt(0), 0x01000193);
  return hash >>> 0;
};
