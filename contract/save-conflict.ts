/** The answer's code where a colleague has changed the same since the form was loaded: see `formEndpoint`. */
export const saveConflict = 412;
