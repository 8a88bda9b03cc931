/**
 * For every form that sets one. Length makes a password strong, so no kinds of signs are asked for. A blank around it
 * was pasted along and does not count.
 */
export function isPassword(typed: string) {
  const { length } = [...typed.trim()];
  return length >= 8 && length <= 128 && !/\s/.test(typed.trim());
}
