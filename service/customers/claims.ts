import { and, asc, desc, eq, sql } from "drizzle-orm";
import type { customers } from "../../contract/customers";
import type { Db } from "../core/database";
import { notFound } from "../core/refusal";
import type { Handlers } from "../requests/endpoints";
import { ALL, claimedProject } from "../requests/scope";
import { claim, claimParty, customer, type PartyRole } from "../tables/customers";
import { person } from "../tables/people";
import { fullNameOf, shownDay, shownGender } from "./formats";
import { isNoMember } from "./scope";
import { noData } from "./subscribers";

const roleNames: Record<PartyRole, string> = {
  PATIENT: "Patient",
  PROVIDER: "Provider",
  INSURED: "Insured",
  OTHER: "Other Insured",
};

async function findClaim(db: Db, projectId: number, id: number) {
  const [found] = await db
    .select()
    .from(claim)
    .where(and(eq(claim.projectId, projectId), id === ALL ? undefined : eq(claim.id, id)))
    .orderBy(desc(claim.score), asc(claim.id))
    .limit(1);
  if (!found) throw id === ALL ? noData() : notFound();
  return found;
}

async function findParty(db: Db, claimId: number, role: string) {
  const [found] = await db
    .select({ who: person, language: customer.language, details: claimParty.details })
    .from(claimParty)
    .innerJoin(person, eq(person.id, claimParty.personId))
    .leftJoin(customer, eq(customer.personId, person.id))
    .where(and(eq(claimParty.claimId, claimId), eq(claimParty.role, role as PartyRole), isNoMember));
  if (!found) return undefined;
  const { id, address1, address2, city, state, zip, dateOfBirth, gender } = found.who;
  const record = {
    // The name of the placeholder picture.
    imageName: "photo.jpg",
    ...found.details,
    address1,
    address2,
    city,
    state,
    zip,
    fullName: fullNameOf(found.who),
    dob: shownDay(dateOfBirth),
    gender: shownGender(gender),
    language: found.language ?? "",
  };
  return { id, record };
}

const recentClaims = (db: Db, projectId: number, personId: number) =>
  db
    .select({
      row: claim,
      roles: sql<PartyRole[]>`array_agg(${claimParty.role} order by ${claimParty.role} desc)`,
    })
    .from(claimParty)
    .innerJoin(claim, eq(claim.id, claimParty.claimId))
    .where(and(eq(claimParty.personId, personId), eq(claim.projectId, projectId)))
    .groupBy(claim.id)
    .orderBy(desc(claim.serviceDate), desc(claim.id))
    .limit(100);

export const claimHandlers: Handlers<typeof customers>["restDrumoMatrelWsUrl"] = {
  getMatrelProfileData: async ({ db, caller, body }) => {
    const { id: projectId } = await claimedProject(db, caller, body);
    const asked = await findClaim(db, projectId, body.claimDataId);
    const party = await findParty(db, asked.id, body.profilePage);
    const claims = party ? await recentClaims(db, projectId, party.id) : [{ row: asked, roles: [] }];
    return {
      matrelProfileData: { ...party?.record, subModel: asked.subModel, score: String(asked.score) },
      claimDataList: claims.map(({ row, roles }) => ({
        claimId: row.number,
        role: roles.map((role) => roleNames[role]).join(", "),
        score: row.score,
        serviceDate: shownDay(row.serviceDate),
        keyFeatures: row.keyFeatures,
      })),
    };
  },
};
