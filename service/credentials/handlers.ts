import type { credentials } from "../../contract/credentials";
import type { Handlers } from "../requests/endpoints";

/** Each file holds some of the administration's handlers; the subject puts them together. */
export type AdminHandlers = Partial<Handlers<typeof credentials>["restAdminWsUrl"]>;
