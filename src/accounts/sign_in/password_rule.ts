// What a password, a mobile number and an SMS code have to look like. The server applies the same rules.

export const strongPasswordHint = '密码需至少 8 位，并同时包含字母和数字。';

export const isStrongPassword = (password: string): boolean =>
  password.length >= 8 && /[a-z]/i.test(password) && /\d/.test(password);

/** As the `pattern` attribute of a field takes them. */
export const mobileNumberPattern = '1[0-9]{10}';
export const loginIdentifierPattern = '[A-Za-z0-9_\\-]{3,40}';
export const smsCodePattern = '[0-9]{6}';

const matching = (pattern: string) => (text: string) => new RegExp(`^${pattern}$`).test(text);

/** A mainland mobile number. */
export const isMobileNumber = matching(mobileNumberPattern);

/**
 * Keyboards add a space to the number that they suggest, and address books write it with the country's code, in groups and
 * between invisible marks. A text that holds no number stays as it is.
 */
export const plainNumber = (typed: string): string => {
  const number = typed.replace(/[\s\p{Cf}-]/gu, '').replace(/^(\+|00)?86/, '');
  return isMobileNumber(number) ? number : typed;
};

/** An account name; a mobile number passes too. */
export const isLoginIdentifier = matching(loginIdentifierPattern);

export const isSmsCode = matching(smsCodePattern);
