/** The label key by which the service refuses a password that passes these rules. */
export const guessable = "credentials_guessable";

/** For every form that sets one. A blank around it was pasted along and does not count. */
export function isPassword(typed: string) {
  const { length } = [...typed.trim()];
  return length >= 8 && length <= 128 && !/\s/.test(typed.trim());
}

/** For founders and stakeholders who sign up: also a letter, a digit and any other sign. */
export const isSignUpPassword = (typed: string) =>
  isPassword(typed) && [/\p{L}/u, /\d/, /[^\p{L}\p{N}\s]/u].every((kind) => kind.test(typed));
