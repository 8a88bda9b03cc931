/*
 * Lists, searches and saves the people that a project tracks, and decides whether posts may be
 * extracted for one of them. Each handler settles the project through `claimedProject` first,
 * directly or by way of `permittedSource`, and works with the id that this returns. The queries
 * themselves are left to `findTracked` and `addTracked`.
 */
import { and, sql } from "drizzle-orm";
import type { customers } from "../../contract/customers";
import { activeFilter, lockRow } from "../core/records";
import { Refusal } from "../core/refusal";
import { contains, rowWindow } from "../core/search";
import { oneLine } from "../core/text";
import type { Call, Handlers } from "../requests/endpoints";
import { ALL, claimedProject } from "../requests/scope";
import { project } from "../tables/clients";
import { folded } from "../tables/columns";
import { person } from "../tables/people";
import { accountsOn } from "./posts";
import { trackedPersonIn } from "./scope";
import { networkOf, socialNetworkOf } from "./social-network";
import { addTracked, findTracked, hasAccount } from "./tracker-queries";

const handleIn = (typed: string) => typed.trim().replace(/^@/, "");

/** The network to extract from, if there is one and the person is active and has an account on it. */
export async function permittedSource(
  { db, caller, body, service }: Call<{ clientId: number; projectId: number; sourceType: string }>,
  poiId: number,
) {
  // The person is looked up within the claimed project, so an id alone is not enough to reach
  // someone tracked elsewhere.
  const tracked = await trackedPersonIn(db, (await claimedProject(db, caller, body)).id, poiId);
  const accounts = await accountsOn(db, tracked.id, networkOf(body.sourceType));
  // An inactive person, a missing account and a missing network all give undefined, so a caller
  // cannot tell them apart.
  return tracked.active && accounts.length > 0 ? socialNetworkOf(service.config) : undefined;
}

export const trackerHandlers = {
  getPoiTrackerList: async ({ db, caller, body }) => {
    const { id } = await claimedProject(db, caller, body);
    const rows = rowWindow(body.fromPageNumber, body.toPageNumber);
    return { poiTracker: await findTracked(db, id, activeFilter(person, body.active), rows) };
  },
  getTrackerPoiSearchList: async ({ db, caller, body }) => {
    const { id } = await claimedProject(db, caller, body);
    const { firstName, lastName, socialMediaRefId, socialMediaType, active } = body.poiTracker;
    // "A" compares both names, "F" the first and "L" the last; any other value compares none.
    // Undefined parts drop out of `and`.
    const filter = and(
      activeFilter(person, active),
      ["A", "F"].includes(body.searchBy) ? contains(person.searchFirstName, firstName) : undefined,
      ["A", "L"].includes(body.searchBy) ? contains(person.searchLastName, lastName) : undefined,
      socialMediaRefId === String(ALL)
        ? undefined
        : hasAccount(socialMediaType, (handle) => contains(folded(handle), handleIn(socialMediaRefId))),
    );
    return {
      poiTrackers: await findTracked(db, id, filter, rowWindow(body.fromPageNumber, body.toPageNumber)),
    };
  },
  savePoiTracker: async ({ db, caller, body }) => {
    const { id: projectId, clientId } = await claimedProject(db, caller, body);
    const [firstName, lastName] = [oneLine(body.poiTracker.firstName), oneLine(body.poiTracker.lastName)];
    // Search and save clean a handle in the same way, so one saved with an @ is found with or
    // without it.
    const handle = handleIn(body.poiTracker.socialMediaRefId);
    if (!firstName || !lastName) throw new Refusal(204, "First and last name are required.");
    // Lists of handles are joined by commas.
    if (/[,\s]/.test(handle)) throw new Refusal(204, "A user name cannot hold a comma or a blank.");
    // Lock, check and insert share one transaction. A second save in the same project waits at the
    // lock until the first is through, then finds its handle. A refusal thrown in here undoes the
    // transaction.
    await db.transaction(async (tx) => {
      // Two saves of one handle must not both pass the check: its posts would count twice.
      await lockRow(tx, project, projectId);
      // The whole handle must be equal, apart from case, whereas the search accepts a part of it.
      // Activity plays no role, so the handle of an inactive person is taken as well.
      const sameHandle = hasAccount("twitter", (stored) => sql`lower(${stored}) = lower(${handle})`);
      const [other] = await findTracked(tx, projectId, sameHandle, rowWindow(1, 1));
      if (other) throw new Refusal(204, `This user name is tracked already, as ${other.fullName}.`);
      await addTracked(tx, { clientId, projectId, firstName, lastName }, handle);
    });
    return {};
  },
  checkSocialDataExtractionPermission: async (call) => ({
    isExtractionPermission: Boolean(await permittedSource(call, call.body.poiId)),
  }),
} satisfies Partial<Handlers<typeof customers>["restConfigurationWsUrl"]>;
