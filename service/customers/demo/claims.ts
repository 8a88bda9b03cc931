/*
 * Fills a project with six invented claims and links their parties to demo customers made
 * beforehand. The fixed table gives each claim its text, score and parties; partyDetails adds what
 * belongs to each role, and addClaims stores the claims first, because the party rows need their
 * ids.
 */
import type { Db } from "../../core/database";
import { daysAgo, utcDay } from "../../core/days";
import type { Random } from "../../core/seeded-random";
import { claim, claimParty, type PartyRole } from "../../tables/customers";
import type { DemoCustomer } from "./customers";
import { digits, insertAll } from "./tools";

/** Patient, provider, insured and other insured are positions among the customers. */
const claims: [subModel: string, score: number, keyFeatures: string, parties: number[]][] = [
  ["Duplicate Billing", 912, "Same procedure billed twice within three days", [0, 20, 31, 5]],
  ["Upcoding", 774, "Long consultation billed for a routine visit", [0, 20, 31]],
  ["Unbundling", 655, "Lab panel split into single tests", [0, 21, 31, 5]],
  ["Distance", 540, "Provider is far from the patient's home", [2, 20, 2]],
  ["Frequency", 431, "Five visits in one week", [4, 21, 35]],
  ["Upcoding", 208, "Charge above the regional mean", [6, 21, 6]],
];

/**
 * Gives the role details in the order patient, provider, insured, other insured. The caller pairs
 * them with positions by index, so this order has to match the table. With parties 2, 20, 2 the
 * patient is the insured, which makes the relationship Self; with 0, 20, 31 it is Spouse.
 */
function partyDetails(random: Random, [patient, provider, insured]: number[]) {
  const details: Record<PartyRole, Record<string, string>> = {
    PATIENT: {
      relationship: patient === insured ? "Self" : "Spouse",
      maritalStatus: patient === insured ? "Single" : "Married",
    },
    PROVIDER: {
      suffix: "MD",
      providerNPI: `10000000${provider}`,
      facilityName: provider === 20 ? "Ashford Family Clinic" : "Cedar Point Medical Center",
      facilityNPI: `19000000${provider}`,
    },
    INSURED: {
      insuredEmployer: random.pick(["Marlow Transit", "Linden Schools"]),
      insuredPlanName: random.pick(["Silver Choice", "Gold Family"]),
      insuredPolicyGroupNumber: `G-${digits(random, 5)}`,
      insuredIdNumber: `ID-${digits(random, 7)}`,
    },
    OTHER: {
      otherInsurancePlanName: "Supplemental Care",
      otherInsuredPolicyNumber: `P-${digits(random, 7)}`,
      otherInsuredGroupNumber: `G-${digits(random, 5)}`,
      otherInsuredEmployer: "Harlan Mills",
      otherInsuredEmployeeNumber: `E-${digits(random, 4)}`,
    },
  };
  return Object.entries(details) as [PartyRole, Record<string, string>][];
}

/**
 * The customers have to reach at least position 35, the highest in the table.
 */
export async function addClaims(db: Db, random: Random, projectId: number, customers: DemoCustomer[]) {
  const made = await db
    .insert(claim)
    .values(
      claims.map(([subModel, score, keyFeatures], i) => ({
        projectId,
        number: `CL-${7301 + i}`,
        serviceDate: utcDay(daysAgo(9 + 23 * i)),
        subModel,
        score,
        keyFeatures,
      })),
    )
    .returning({ id: claim.id });
  // Claims with three parties drop the details of the fourth role here. The returned ids are
  // matched to the table by index.
  const parties = claims.flatMap(([, , , positions], i) =>
    partyDetails(random, positions)
      .slice(0, positions.length)
      .map(([role, details], k) => ({
        claimId: Number(made[i]?.id),
        personId: Number(customers[Number(positions[k])]?.id),
        role,
        details,
      })),
  );
  await insertAll(db, claimParty, parties);
}
