/*
 * Fills four tables with an invented past for the demo customers that are not bare: payments,
 * service notes, alerts and verifications. Small builders make the rows of one customer, and
 * addHistories runs one builder over the whole list and inserts its rows before it turns to the
 * next table. They all draw from the one generator passed in, so the order of the draws decides
 * the data. A draw added in the middle changes what comes after it, also for a caller that goes on
 * with the same generator.
 */
import type { Db } from "../../core/database";
import { daysAgo, utcDay } from "../../core/days";
import { type Random, times } from "../../core/seeded-random";
import { customerAlert, customerNote, customerPayment, verification } from "../../tables/customers";
import { fullNameOf, shownDay } from "../formats";
import type { VerificationKind } from "../verification-kinds";
import type { DemoCustomer } from "./customers";
import { digits, insertAll } from "./tools";

const waysToPay = [
  ["Credit Card", "Web Site"],
  ["Credit Card", "Phone"],
  ["Debit Card", "Mobile App"],
  ["Bank Transfer", "AutoPay"],
  ["Cash", "Store"],
  ["Check", "Mail"],
] as const;
const calls = [
  ["Resolved", "Billing", "BILL-01", "Asked why the last bill was higher. Explained the roaming charges."],
  ["Resolved", "Billing", "BILL-07", "Late fee waived once as a courtesy."],
  ["Escalated", "Technical Support", "TECH-12", "No signal at home since Monday. Sent to the network team."],
  ["Resolved", "Technical Support", "TECH-03", "Helped to set up voicemail on the new device."],
  ["Follow-up", "Retention", "RET-02", "Wants to cancel because of a cheaper offer. Call back next week."],
  ["Resolved", "Sales", "SALE-05", "Moved to a larger data plan."],
] as const;
const alerts = [
  ["SMS", "Payment is overdue."],
  ["Email", "Your contract ends in 60 days."],
  ["SMS", "90% of the data allowance is used."],
  ["Email", "The card on file expires soon."],
  ["Voice", "Planned outage in your area."],
] as const;

/** One a month. The billing days are spread, so that every day up to today has some. */
const payments = (random: Random, { id, record }: DemoCustomer, i: number) =>
  times(random.int(3, 6), (month) => {
    const [method, source] = random.pick(waysToPay);
    // The percentage doubles as the step to cents: a bill of 79.99 at 90 percent gives 7199.1,
    // rounded to 7199, and so 71.99. Dividing before rounding would lose the cents.
    const amount = Math.round(Number(record.currentBill) * random.int(85, 115)) / 100;
    // The customer's place in the list sets the billing day, so the places 3 and 33 share one. For
    // place 33 the payments lie 3, 33 and 63 days back, and so on.
    return { personId: id, paidOn: utcDay(daysAgo((i % 30) + 30 * month)), amount, method, source };
  });

const notes = (random: Random, { id }: DemoCustomer) =>
  times(random.int(1, 3), () => {
    const [resolutionType, workGroup, resolutionCode, text] = random.pick(calls);
    const startedAt = daysAgo(random.int(1, 300));
    // Changes the date in place, so it has to come before the end is worked out from it. Calls
    // start between 8:00 and 16:59 UTC.
    startedAt.setUTCHours(random.int(8, 16), random.int(0, 59), 0, 0);
    const endedAt = new Date(startedAt.getTime() + random.int(3, 25) * 60_000);
    return { personId: id, startedAt, endedAt, resolutionType, workGroup, resolutionCode, text };
  });

const sentAlerts = (random: Random, { id }: DemoCustomer) =>
  times(random.int(1, 3), () => {
    // One age serves both fields below, so they cannot disagree: an alert sent 44 days ago is
    // current, one sent 45 days ago is not.
    const [[contactMethod, text], age] = [random.pick(alerts), random.int(1, 150)];
    return { personId: id, sentOn: utcDay(daysAgo(age)), contactMethod, text, isCurrent: age < 45 };
  });

function findings(random: Random, who: DemoCustomer, ownsEverything: boolean) {
  // The caller has built the values, with their draws, before this decides, and next() is called
  // first in the condition. So the number of draws is the same whether the customer gets the
  // values or an empty object.
  const rarely = (values: Record<string, string>) => (random.next() < 0.08 || ownsEverything ? values : {});
  const address = `${who.address1}, ${who.city}`;
  // The record type demands an entry for each kind, so a new verification kind does not compile
  // until it has one here.
  const found: Record<VerificationKind, Record<string, string>> = {
    Address: { Address: address, "Lives there since": shownDay(who.record.customerSince) },
    ADL: { "Record number": digits(random, 9) },
    Aircraft: rarely({ Registration: `N${digits(random, 4)}X`, Type: "Single-engine, four seats" }),
    Boats: rarely({ "Hull number": `HN${digits(random, 8)}`, Length: `${random.int(16, 38)} ft` }),
    CellPhoneFlag: { [String(who.cellPhone)]: "Cell phone" },
    Deceased: { "Reported as deceased": "No" },
    EmailAddress: { [String(who.email)]: random.pick(["Deliverable", "Deliverable", "Not checked"]) },
    JudgmentsLiens: rarely({ Type: "Tax lien, released", Amount: `${random.int(4, 90)}00.00` }),
    LitigiousDebtor: { "Suits filed": random.pick(["0", "0", "0", "1"]) },
    PAW: {
      Employer: who.record.businessName || `${who.city} ${random.pick(["Schools", "Clinic", "Transit"])}`,
    },
    Phone: { [String(who.homePhone)]: "Land line, in service" },
    ProfessionalLicense: rarely({
      Profession: random.pick(["Electrician", "Nurse"]),
      State: String(who.state),
    }),
    Property: { [address]: random.pick(["Owner", "Tenant"]) },
    RelativesAssociatesNeighbors: { Relative: `${random.pick(["Ruth", "Peter", "Sam"])} ${who.lastName}` },
    ReversePhone: { "Listed under": fullNameOf(who) },
    ThirdPartyData: {
      "Household size": String(random.int(1, 5)),
      "Credit band": random.pick(["A", "B", "C"]),
    },
  };
  // Turns each name and value into a row of its own. A kind with an empty object leaves no row.
  return Object.entries(found).flatMap(([kind, values]) =>
    Object.entries(values).map(([name, value]) => ({ personId: who.id, kind, name, value })),
  );
}

export async function addHistories(db: Db, random: Random, customers: DemoCustomer[]) {
  const known = customers.filter(({ isBare }) => !isBare);
  await insertAll(
    db,
    customerPayment,
    known.flatMap((who, i) => payments(random, who, i)),
  );
  await insertAll(
    db,
    customerNote,
    known.flatMap((who) => notes(random, who)),
  );
  await insertAll(
    db,
    customerAlert,
    known.flatMap((who) => sentAlerts(random, who)),
  );
  // The first customer of each call gets all the rare kinds, so there is one profile on which they
  // can all be seen.
  await insertAll(
    db,
    verification,
    known.flatMap((who, i) => findings(random, who, i === 0)),
  );
}
