/*
 * Connects the sign-up endpoints with their handlers and answers two checks itself: whether a
 * client code leads to a company, and whether a company name or address is taken.
 */
import type { signUp } from "../../contract/sign-up";
import { acceptedPassword, hasMailboxProof } from "../credentials/shared";
import type { ServiceSubject } from "../requests/subject";
import { saveUpdateUserAccountDetails } from "./enquiries";
import { accountFound, isCompanyTaken, register } from "./founding";
import { companyOfClientCode, savePoiStakeHolder } from "./stakeholders";

export const subject: ServiceSubject<typeof signUp> = {
  handlers: {
    registrationWsUrl: {
      validateClientCode: async ({ db, body }) => ({
        result: Boolean(await companyOfClientCode(db, body.companyName)),
      }),
      validforcompnameemail: async ({ db, body, request }) => {
        const { password } = body;
        // The result is dropped: the call matters only because it throws for a password that is
        // not acceptable. There is no second field here, so the password confirms itself.
        if (password)
          await acceptedPassword({ newPassword: password, confirmPassword: password }, [body.emailId]);
        // Only whoever has proved an address is told that it has an account.
        const isProved = await hasMailboxProof(db, request, body.emailId);
        const taken = isProved ? await accountFound(db, body) : undefined;
        const companyname = await isCompanyTaken(db, body.companyName);
        // `responseCode` comes after the spread, so nothing in `taken.more` can replace the 201.
        return {
          ...(taken && { ...taken.more, responseMessage: taken.message }),
          responseCode: 201,
          validCompEmailDetails: { companyname, emailid: Boolean(taken) },
        };
      },
      register,
    },
    restConfigurationWsUrl: { savePoiStakeHolder },
    restAccountWsUrl: { saveUpdateUserAccountDetails },
  },
};
