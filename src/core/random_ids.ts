// Random identifiers. Chromium 83 cannot make a UUID by itself, so it is put together from random bytes.

/** A version 4 UUID. */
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
