/*
 * Joins the sign-in handlers to the contract that types them.
 */
import type { signIn } from "../../contract/sign-in";
import type { ServiceSubject } from "../requests/subject";
import { signInHandlers } from "./endpoints";

export const subject: ServiceSubject<typeof signIn> = { handlers: signInHandlers };
