/*
 * Brings together the handlers of the credentials endpoints, grouped by the address they answer
 * under, the routes for profile pictures and the clean-up of expired data.
 */
import type { credentials } from "../../contract/credentials";
import type { ServiceSubject } from "../requests/subject";
import { changeHandlers } from "./changes";
import { deleteExpiredProofs, mailboxHandlers } from "./mailbox";
import { serveProfilePictures, updateUserDetails } from "./profile";
import { recoveryHandlers } from "./recovery";
import { registrationHandlers } from "./registration-by-code";
import { deleteExpiredRegistrations } from "./registration-by-mail";
import { getAllProjectNames, registerUser } from "./self-registration";

export const subject: ServiceSubject<typeof credentials> = {
  handlers: {
    registrationWsUrl: mailboxHandlers,
    restAdminWsUrl: {
      ...registrationHandlers,
      ...changeHandlers,
      ...recoveryHandlers,
      updateUserDetails,
      getAllProjectNames,
    },
    restConfigurationWsUrl: { registerUser },
  },
  routes: serveProfilePictures,
  // Runs the two deletions one after the other; if deleting the proofs fails, the registrations
  // are not reached in that call.
  async cleanUp({ db }) {
    await deleteExpiredProofs(db);
    await deleteExpiredRegistrations(db);
  },
};
