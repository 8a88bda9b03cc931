/** How many responses can be recorded for one concern. */
export const maxResponses = 20;
