/** What a cell reads whose formula has no result, whatever the error. */
export const formulaError = "#N/A";

/** Formulas are often filled down to where they find nothing. */
export const isFilled = (text?: string) => Boolean(text) && text !== formulaError;
