export { type EventRules, EventSummary, eventStatisticsRequest, totalRecords } from "./statistics";
