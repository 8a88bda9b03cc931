/** Finds the built file of a font's slice. */
export const fileIn = (files: Record<string, string>) => (slice: string) =>
  Object.entries(files).find(([path]) => new RegExp(`-${slice}-\\w+-normal\\.`).test(path))?.[1];
