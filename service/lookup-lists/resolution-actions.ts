/** What a resolution option can stand for. Stored options refer to these ids. */
export const resolutionActions = [
  { actionId: 1, actionName: "Record the answer" },
  { actionId: 2, actionName: "Call back" },
  { actionId: 3, actionName: "Send more information" },
  { actionId: 4, actionName: "Pass on to a manager" },
  { actionId: 5, actionName: "Close the matter" },
];
