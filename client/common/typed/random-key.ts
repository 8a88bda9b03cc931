/**
 * Makes a random string of base-36 digits, without the leading "0.".
 */
export const randomKey = () => Math.random().toString(36).slice(2);
