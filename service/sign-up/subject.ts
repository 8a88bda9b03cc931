import type { signUp } from "../../contract/sign-up";
import { isEntered } from "../identity/named-accounts";
import type { ServiceSubject } from "../requests/subject";
import { saveUpdateUserAccountDetails } from "./enquiries";
import { isCompanyTaken, register } from "./founding";
import { deleteExpiredSignUps, placeOfClientCode, savePoiStakeHolder } from "./stakeholders";

export const subject: ServiceSubject<typeof signUp> = {
  handlers: {
    registrationWsUrl: {
      validateClientCode: async ({ db, body }) => ({
        result: Boolean(await placeOfClientCode(db, body.companyName)),
      }),
      validforcompnameemail: async ({ db, body }) => ({
        responseCode: 201,
        validCompEmailDetails: {
          companyname: await isCompanyTaken(db, body.companyName),
          emailid: await isEntered(db, body.emailId),
        },
      }),
      register,
    },
    restConfigurationWsUrl: { savePoiStakeHolder },
    restAccountWsUrl: { saveUpdateUserAccountDetails },
  },
  cleanUp: ({ db }) => deleteExpiredSignUps(db),
};
