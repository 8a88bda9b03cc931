/*
 * Creates the organisation that owns the demo maps, its projects with one dashboard group each,
 * and a member who can open all of them. The projects have to exist before the member, who is
 * assigned to them by number. The client and its number are also used where concerns are added.
 */
import { createOrganisation, createProject } from "../../clients/shared";
import type { Db } from "../../core/database";
import { showMapBox } from "../../dashboards/shared";
import { createMember } from "../../people/shared";

/**
 * Serves both as the login name and as the first part of the member's address.
 */
export const mapsLogin = "maps";

/**
 * The number is fixed, so that other demo data can refer to the client without looking it up.
 */
export const client = { id: 19, name: "Meridane Insights", code: "MERIDANE", country: "US", languageId: 1 };

/** The pages know some of these numbers. */
const projects: [id: number, name: string, edition: string][] = [
  [107, "Customer topics by season", "Brelton"],
  [108, "Churn in Texas", "Brelton"],
  [109, "Customer topics by quarter", "Brelton"],
  [110, "Operator search", "ZuvErivoz"],
  [112, "Water meters", "Brelton"],
  [113, "Winter campaign topics", "Brelton"],
  [114, "Load profiles", "LoadProfile"],
  [119, "Leads and activations", "Brelton"],
  [122, "Facilities", "FacilityLocation"],
  [126, "Utility customers", "Brelton"],
  [131, "Operator volumes", "ZdDashboard"],
  [132, "Mortgages in Santa Monica", "Mortgage"],
  [133, "Motor insurance incidents", "MotorInsuranceUK"],
  [134, "Offices", "WyqLocation"],
  [135, "Utility analyses", "Dunmere_Brelton"],
  [136, "Bookings", "Pallisk"],
  [137, "Applicants", "fenmoor"],
  [138, "Social listening in Sweden", "Glimmra"],
  [139, "Plain map", "defaultGeoMap"],
];

/** An organisation of its own, so that no other list grows by all these projects. */
export async function addMapOrganisation(db: Db, passwordHash: string) {
  // The first project is created together with the organisation, the others are added to it, so
  // the loop must run in order and wait for each step. A group's number is its project's plus 100:
  // project 107 has group 207.
  for (const [i, [id, name, edition]] of projects.entries()) {
    const project = { id, name, code: `MAP${id}`, group: { id: id + 100, htmlName: `${edition}.html` } };
    await (i === 0 ? createOrganisation : createProject)(db, client, project);
    // The map box stands alone in the groups of every edition but "Glimmra".
    await showMapBox(db, project.group.id, name, { alone: edition !== "Glimmra" });
  }
  const emailId = `${mapsLogin}@meridane.example`;
  // The cast tells the compiler that the list is not empty, which holds as long as projects has an
  // entry.
  await createMember(db, {
    clientId: client.id,
    projectIds: projects.map(([id]) => id) as [number, ...number[]],
    userTypeCode: "HM",
    account: { loginName: mapsLogin, emailId, provedEmail: emailId, passwordHash, firstSignInAt: new Date() },
    person: { firstName: "Marit", lastName: "Engström" },
  });
}
