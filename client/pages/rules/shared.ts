export {
  EventSummary,
  eventStatisticsRequest,
  type Statistics,
  totalRecords,
} from "./statistics";
