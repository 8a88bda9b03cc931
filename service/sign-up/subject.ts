import type { signUp } from "../../contract/sign-up";
import type { ServiceSubject } from "../core/subject";

export const subject: ServiceSubject<typeof signUp> = { handlers: {} };
