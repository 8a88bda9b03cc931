/*
 * Puts reporters and located concerns for one demo project into the database. The reporters are
 * created first because the concerns need their account ids, and the category and locations are
 * read back from the client's lookup lists, which must be filled by then. Unlike the map rows,
 * these go straight into the application's own tables.
 */
import { and, eq } from "drizzle-orm";
import type { Db } from "../../core/database";
import { daysAgo } from "../../core/days";
import { times } from "../../core/seeded-random";
import { createMember } from "../../people/shared";
import { concern } from "../../tables/concerns";
import { category, incidentLocation } from "../../tables/lookup-lists";
import { client } from "./organisation";
import { sweden, type Tools } from "./tools";

const projectId = 138;

const reporters = [
  ["Elin", "Berg"],
  ["Nils", "Åkesson"],
  ["Saga", "Nyström"],
  ["Omar", "Lindell"],
] as const;

const texts = [
  "The loading ramp is iced over every morning and nobody grits it.",
  "The fire door at the back has been wedged open all week.",
  "Two lamps are out in the staff car park. It is pitch dark by four.",
  "The first-aid box in our van is empty.",
  "Pallets are stacked in front of the emergency exit again.",
  "The heating in the break room has been off since Monday.",
  "A handrail on the outer stairs is loose.",
  "We were sent out without winter tyres.",
];

/** Forty under their reporters' names, and five anonymous ones, which no map shows. */
export async function addLocatedConcerns(db: Db, t: Tools) {
  const clientId = client.id;
  const reporterIds: number[] = [];
  // One after another, so the accounts are created in the order of the list.
  for (const [firstName, lastName] of reporters) {
    const loginName = `${firstName.toLowerCase()}.maps`;
    const account = { loginName, emailId: `${loginName}@meridane.example` };
    const member = await createMember(db, {
      clientId,
      projectIds: [projectId],
      userTypeCode: "ST",
      account,
      person: { firstName, lastName },
    });
    reporterIds.push(member.accountId);
  }
  // The lists are narrowed to this client, so that a concern cannot point at another
  // organisation's category or location.
  const categories = await db
    .select()
    .from(category)
    .where(and(eq(category.clientId, clientId), eq(category.name, "Health and safety")));
  const locations = await db.select().from(incidentLocation).where(eq(incidentLocation.clientId, clientId));
  const towns = t.towns(70, sweden);
  await db.insert(concern).values(
    times(45, (i) => {
      // A position has the longitude first. Five decimals are about a metre on the ground, and
      // toFixed makes strings of them, so 18.1 becomes "18.10000".
      const [longitude, latitude] = t.near(t.pick(towns)).map((degrees) => degrees.toFixed(5));
      // One date serves as creation, status change, last entry and last act of the reporter, so a
      // concern looks untouched since it was raised.
      const createdAt = daysAgo(t.between(1, 200));
      return {
        clientId,
        projectId,
        longitude,
        latitude,
        createdAt,
        reporterId: t.pick(reporterIds),
        anonymous: i >= 40,
        categoryId: t.pick(categories).id,
        locationId: t.pick(locations).id,
        text: t.pick(texts),
        languageId: 1,
        statusChangedAt: createdAt,
        lastEntryAt: createdAt,
        reporterActedAt: createdAt,
      };
    }),
  );
}
