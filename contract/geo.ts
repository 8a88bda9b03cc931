export const geo = {};
