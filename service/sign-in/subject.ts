import type { signIn } from "../../contract/sign-in";
import type { ServiceSubject } from "../core/subject";
import { signInHandlers } from "./endpoints";

export const subject: ServiceSubject<typeof signIn> = { handlers: signInHandlers };
