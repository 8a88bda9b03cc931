/** How many matches of a search are counted in each status, and shown. */
export const maxMatches = 1000;
