export {
  type EventRules,
  EventSummary,
  eventStatisticsRequest,
  type Statistics,
  totalRecords,
} from "./statistics";
