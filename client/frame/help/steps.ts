/** What each picture asks the reader to do. `npm run help` has a scene for every key (scripts/help/scenes). */
export const steps = {
  dashboardMenu: "Choose Dashboard in the menu. It counts the reports that you may see.",
  period: "Pick the first and the last day of the period that interests you.",
  filter: "Narrow the figures by category, location or status, then choose Go.",
  enlarge: "Enlarge a chart to read it closely and to give it filters of its own.",
  download: "Download the figures behind a chart as a spreadsheet.",

  alertsMenu: "Choose Alerts in the menu. People see an alert after they have sent a report.",
  addAlert: "Choose Add Message to write a new alert.",
  alertDays: "Pick the first and the last day on which it is shown.",
  alertCompany: "Choose the company whose people are to see it.",
  alertText: "Say what people should know, such as when they will get an answer.",
  saveAlert: "Choose Save and confirm. A company has one alert at a time.",
  editAlert: "To change an alert, choose the pencil in its row.",
  deactivateAlert: "Deactivate an alert that no longer applies.",

  inboxMenu: "Choose Inbox in the menu.",
  statuses: "Reports arrive under New. They move to Pending while you work on them, then to Closed.",
  search: "Search by a word, or open the advanced search for names and dates.",
  junk: "Tick what is not a real report and mark it as junk. You can undo that.",
  openCase: "Choose a report to read it.",
  ask: "Request more info to ask the reporter a question. An anonymous reporter stays anonymous.",
  respond: "Choose Add Responses, pick the action that you took and explain it to the reporter.",
  close: "When the matter is settled, set Close Incident Now to Yes and save.",
  exportCase: "Print a report or download it as a PDF, with its whole conversation.",

  reportMenu: "Choose Report Incident in the menu.",
  feedbackMenu: "Choose Report Feedback in the menu.",
  type: "Choose Negative for a concern, or Positive for thanks and ideas.",
  anonymity:
    "Leave this ticked to hide your name from all who read the report: team leads and managers of your company, and those above them. Whoever runs the server could find it out.",
  lists: "Choose what it is about and where it happened.",
  category: "Choose the category that fits best.",
  location: "Choose the place that it is about.",
  details: "Tell it in your own words: what, when and where.",
  attach: "Add a picture or a PDF if it helps. You do not have to.",
  send: "Read it once more, then choose Send. You will find the answer under Messages, not in an email.",
  sent: "Your report has arrived.",

  messagesMenu: "Choose Messages in the menu. It holds your own reports and your organisation's notices.",
  unread: "A dot marks what you have not read yet. Choose the message to open it.",
  reply: "When you are asked a question, write your answer and choose Send.",
  escalate: "If you are not satisfied with an answer, choose Escalate.",
  remove: "Delete takes a report off your own list. Those who answer it keep it.",
};

/**
 * The union of the keys above, by which the picture lists name their steps. It stays exact because
 * steps has no wider annotation: as a Record<string, string>, any string would pass and a misspelt
 * step would go unnoticed. Renaming or removing a key that a list uses therefore fails to compile
 * in screenshot-lists.ts, while a key that no list uses raises no error. One text can serve
 * several lists: "details", "attach" and "send" belong to both the incident and the feedback
 * steps, so their wording has to suit members and stakeholders alike.
 */
export type Step = keyof typeof steps;
