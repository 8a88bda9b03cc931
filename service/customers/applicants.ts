/*
 * Looks up one customer for the caller and answers with the personal details in the form of an
 * applicant.
 */
import type { customers } from "../../contract/customers";
import type { Handlers } from "../requests/endpoints";
import { maskedIdentity, shownDay } from "./formats";
import { customerFor } from "./scope";

export const applicantHandlers: Handlers<typeof customers>["restTavrelApplicantWsUrl"] = {
  getApplicantDataById: async ({ db, caller, body }) => {
    const who = await customerFor(db, caller, body.applicantId);
    const { firstName, lastName, city, state, zip, county } = who;
    // A first word that begins with a digit is the street number: "221B Main Street" gives 221B
    // and Main Street. Without one, the whole address is the street name.
    const [, streetNo = "", streetName = who.address1] = /^(\d\S*)\s+(\S.*)$/.exec(who.address1) ?? [];
    const address = { streetNo, streetName, city, state, zip, county };
    const personalDetails = {
      firstName,
      lastName,
      dob: shownDay(who.dateOfBirth),
      email: who.email ?? "",
      maskedSSN: maskedIdentity(who.identityDigits),
      ...address,
    };
    return { applicant: { personalDetails } };
  },
};
