/*
 * Shows one party of a claim: a head with name and picture, then a list of labelled details. The
 * party code picks a set of labels, and these, added to the ones that all parties share, decide
 * which fields appear and in what order. The values are looked up by the same field names, so a
 * new row needs just a label here if the record has the field.
 */
import type { Static } from "@sinclair/typebox";
import type { claimPartyRecord } from "../../../contract/customers";
import { DetailList } from "../../parts/detail-list";
import { PersonHead } from "./person-head";

export type Party = Static<typeof claimPartyRecord>;
/**
 * `address` is allowed in addition to the record's fields because `ClaimParty` puts it together
 * itself.
 */
type Rows = Partial<Record<keyof Party | "address", string>>;

const everyParty: Rows = { suffix: "Suffix", dob: "DOB", gender: "Sex" };
/** Labels by field, for each party code. */
const views = new Map<string, Rows>([
  [
    "PATIENT",
    {
      address: "Address",
      language: "Language",
      relationship: "Patient Relationship to Insured",
      maritalStatus: "Marital Status",
    },
  ],
  [
    "PROVIDER",
    {
      providerNPI: "Provider NPI",
      facilityName: "Facility Name",
      address: "Address",
      facilityNPI: "Facility NPI",
    },
  ],
  [
    "INSURED",
    {
      address: "Address",
      insuredEmployer: "Insured Employer",
      insuredPlanName: "Insured Plan Name",
      insuredPolicyGroupNumber: "Marital Insured Policy Group",
      insuredIdNumber: "Insured ID #",
    },
  ],
  [
    "OTHER",
    {
      otherInsurancePlanName: "Other Insurance Type",
      otherInsuredPolicyNumber: "Other Insured Policy #",
      otherInsuredGroupNumber: "Other Insured Group #",
      otherInsuredEmployer: "Other Insured Employer",
      otherInsuredEmployeeNumber: "Other Insured Employee #",
    },
  ],
]);

export function ClaimParty({ code, party }: { code: string; party: Party }) {
  const view = views.get(code);
  // An unknown code or an undefined name draws nothing; an empty name still draws the party.
  if (!view || party.fullName === undefined) return null;
  // Empty parts are dropped before joining, so a missing `address2` leaves no double comma.
  const address = [party.address1, party.address2, party.city, party.state, party.zip]
    .filter(Boolean)
    .join(", ");
  const values: Record<string, string> = { ...party, address };
  // The name `photo.jpg` counts as no picture, and parties other than the patient get none.
  const hasPicture = code === "PATIENT" && party.imageName !== "photo.jpg";
  return (
    <>
      <PersonHead name={party.fullName} picture={hasPicture ? party.imageName : undefined} />
      <DetailList
        details={Object.entries({ ...everyParty, ...view }).map(([field, label]) => [label, values[field]])}
      />
    </>
  );
}
