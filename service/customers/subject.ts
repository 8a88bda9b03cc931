import type { customers } from "../../contract/customers";
import type { ServiceSubject } from "../core/subject";
import { addCustomerDemo } from "./demo";

export const subject: ServiceSubject<typeof customers> = { handlers: {}, demo: addCustomerDemo };
