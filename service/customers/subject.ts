/*
 * Joins the customer handlers into one subject, keyed by the service root under which they are
 * called, together with its start-up step and its demo data.
 */
import type { customers } from "../../contract/customers";
import type { ServiceSubject } from "../requests/subject";
import { applicantHandlers } from "./applicants";
import { claimHandlers } from "./claims";
import { addCustomerDemo } from "./demo";
import { clusterHandlers, energyHandlers } from "./energy";
import { listeningHandlers } from "./listening";
import { addFirstSegments, segmentHandlers } from "./segments";
import { subscriberHandlers } from "./subscribers";
import { trackerHandlers } from "./tracker";

export const subject: ServiceSubject<typeof customers> = {
  handlers: {
    restBqCustomerProfileWsUrl: { ...subscriberHandlers, ...energyHandlers },
    restConfigurationWsUrl: { ...segmentHandlers, ...trackerHandlers },
    restListenWsUrl: listeningHandlers,
    restChartWsUrl: clusterHandlers,
    restTavrelApplicantWsUrl: applicantHandlers,
    restDrumoMatrelWsUrl: claimHandlers,
  },
  // Awaited so that a failed insert fails the start, while `void` drops the query's result.
  // Further starts add nothing to organisations that have a segment.
  onStart: async (db) => void (await addFirstSegments(db)),
  demo: addCustomerDemo,
};
