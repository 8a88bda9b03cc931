import type { signUp } from "../../contract/sign-up";
import { hasMailboxProof } from "../credentials/shared";
import type { ServiceSubject } from "../requests/subject";
import { saveUpdateUserAccountDetails } from "./enquiries";
import { hasAccount, isCompanyTaken, register } from "./founding";
import { deleteExpiredSignUps, placeOfClientCode, savePoiStakeHolder } from "./stakeholders";

export const subject: ServiceSubject<typeof signUp> = {
  handlers: {
    registrationWsUrl: {
      validateClientCode: async ({ db, body }) => ({
        result: Boolean(await placeOfClientCode(db, body.companyName)),
      }),
      validforcompnameemail: async ({ db, body: { companyName, emailId }, request }) => ({
        responseCode: 201,
        validCompEmailDetails: {
          companyname: await isCompanyTaken(db, companyName),
          // Only whoever has proved an address is told that it has an account.
          emailid: (await hasMailboxProof(db, request, emailId)) && (await hasAccount(db, emailId)),
        },
      }),
      register,
    },
    restConfigurationWsUrl: { savePoiStakeHolder },
    restAccountWsUrl: { saveUpdateUserAccountDetails },
  },
  cleanUp: ({ db }) => deleteExpiredSignUps(db),
};
