/** What a cell reads whose formula has no result, whatever the error. */
export const formulaError = "#N/A";
