import type { people } from "../../contract/people";
import type { ServiceSubject } from "../core/subject";
import { pickListHandlers } from "./pick-lists";

export const subject: ServiceSubject<typeof people> = {
  handlers: { restConfigurationWsUrl: pickListHandlers },
};
