/*
 * Invents customers for a demo project and stores them with their people, segments and social
 * accounts. People are inserted first, because the customer rows need their ids; the combined
 * objects are returned for other demo data to build on. Values are drawn from the random source
 * that is passed in, so adding, removing or reordering a draw changes what comes after it.
 */
import { eq } from "drizzle-orm";
import type { Db } from "../../core/database";
import { daysAgo, utcDay } from "../../core/days";
import { type Random, times } from "../../core/seeded-random";
import { customer, customerSegment, socialAccount } from "../../tables/customers";
import { shownDay } from "../formats";
import { digits, type Invented, insertAll, insertPeople, inventPerson, plain, towns } from "./tools";

type NewCustomer = typeof customer.$inferInsert;
export type DemoCustomer = Invented & { record: NewCustomer; isBare: boolean };

const segments = ["Change Agents", "Convenience Seeker", "Deal Chaser", "Traditionalist"];
const trades = ["Bakery", "Hardware", "Motors", "Print Works", "Logistics", "Guest House"];
const devices = [
  ["Halcyon", "Halcyon One", "Y", "N"],
  ["Halcyon", "Halcyon Slate 11", "N", "Y"],
  ["Norrby", "Norrby N8", "Y", "N"],
  ["Pictor", "Pictor Flip", "N", "N"],
] as const;

/**
 * Status and reason are picked as a pair, so that Suspended comes with NONPAY only. Open stands in
 * three of the four pairs.
 */
function accountInfo(random: Random, { city, state }: Invented) {
  const [status, reason] = random.pick([
    ["Open", "ACTIVE"],
    ["Open", "ACTIVE"],
    ["Open", "RESTORED"],
    ["Suspended", "NONPAY"],
  ] as const);
  return {
    account_Type: random.pick(["Individual", "Family", "Business"]),
    autoPay_Enrolled: random.pick(["Y", "N"]),
    curr_Acct_Sts_Cd: status,
    curr_Acct_Ats_Rsn_Cd: reason,
    submkt_Cd: String(city).slice(0, 3).toUpperCase(),
    submkt_Nm: String(city),
    mkt_Cd: String(state),
    mkt_Nm: `${state} Metro`,
    clutr_cd: state === "TX" ? "S1" : "N1",
    clutr_Nm: state === "TX" ? "South" : "North",
  };
}

function devicePlan(random: Random, age: number): Record<string, string> {
  const [maker, model, isSmartphone, isTablet] = random.pick(devices);
  // At least 20 days, and no longer than the customer has been one. The cap of 600 also keeps the
  // end of the contract in the future: 730 - 600 leaves 130 days.
  const contractAge = random.int(20, Math.min(age, 600));
  const ago = (days: number) => shownDay(utcDay(daysAgo(days)));
  const [start, gigabytes] = [ago(contractAge), random.pick([5, 20, 50])];
  const shared = { grpNbr: digits(random, 6), grpNbrEffDt: start, dataGrpInd: "Y", baseMoblInd: "Y" };
  return {
    equipMnfctrNm: maker,
    equipModelNm: model,
    dvcEffDt: start,
    smartPhoneInd: isSmartphone,
    tabletInd: isTablet,
    dvcCount: String(random.int(1, 6)),
    subsrptnContrctEffDt: start,
    subsrptnContrctSchdTermDt: ago(contractAge - 730),
    lstUpgrdDt: start,
    contrctMonthQty: "24",
    rdctnPerMnthAmt: "10.00",
    subsrptnPrcPlnEffDt: start,
    prcPlnDesc: random.pick(["Talk 500", "Talk Unlimited", "Family Share"]),
    subsrptnDataEffDt: start,
    dataMrcAmt: (10 + gigabytes / 2).toFixed(2),
    dataPlnDesc: `Data ${gigabytes} GB`,
    dataPlnMedmDesc: `${gigabytes} GB a month`,
    subsrptnMsgEffDt: start,
    msgMrcAmt: "5.00",
    msgPlnDesc: "Messaging Unlimited",
    msgPlnMedmDesc: "Text and picture messages",
    ...(random.next() < 0.5 ? shared : { dataGrpInd: "N" }),
    ...(random.next() < 0.6 && { portInDate: ago(age), prevCarrier: random.pick(["Bluewire", "Teleford"]) }),
  };
}

/**
 * The age in days is drawn once and used twice, so that the contract in devicePlan does not begin
 * before customerSince.
 */
function details(random: Random, who: Invented) {
  const age = random.int(200, 3600);
  return {
    identityDigits: digits(random, 4),
    language: random.pick(["English", "English", "English", "Spanish"]),
    customerSince: utcDay(daysAgo(age)),
    currentBill: random.int(2500, 24000) / 100,
    lifetimeValue: random.int(120, 990),
    churnRank: random.int(1, 10),
    revenueRank: random.pick(["A", "B", "C", "D"]),
    segmentScore: random.int(10, 99),
    accountInfo: accountInfo(random, who),
    devicePlan: devicePlan(random, age),
  };
}

/** Every tenth customer is bare: a name, an address and an account number. */
export async function addCustomers(
  db: Db,
  random: Random,
  place: { clientId: number; projectId: number },
  first: number,
  count: number,
) {
  // Above 50 customers there are four segments, otherwise two. Names that conflict with stored
  // ones are skipped, which is why the ids are read back in a query and not taken from the insert.
  await db
    .insert(customerSegment)
    .values(segments.slice(0, count > 50 ? 4 : 2).map((name) => ({ clientId: place.clientId, name })))
    .onConflictDoNothing();
  const segmentIds = await db
    .select({ id: customerSegment.id })
    .from(customerSegment)
    .where(eq(customerSegment.clientId, place.clientId))
    .orderBy(customerSegment.id);
  const isBare = (i: number) => i % 10 === 9;
  // The spread after inventPerson blanks the contact fields of bare customers, at positions 9, 19
  // and so on.
  const people = await insertPeople(
    db,
    times(count, (i) => ({
      ...inventPerson(random, first + i, place),
      ...(isBare(i) && { email: null, cellPhone: null, homePhone: "", dateOfBirth: null }),
    })),
  );
  // Positions 3, 7, 11 and so on get a business name, bare ones among them, such as 19. With first
  // 0 the account numbers start at AC-410001; a further call needs a first beyond the numbers used
  // before, or they repeat.
  const customers = people.map((who, i): DemoCustomer => {
    const record = {
      personId: who.id,
      segmentId: random.pick(segmentIds).id,
      accountNumber: `AC-${410_001 + first + i}`,
      businessName: i % 4 === 3 ? `${who.lastName} ${random.pick(trades)}` : "",
      county: towns.find((town) => town.city === who.city)?.county,
      ...(!isBare(i) && details(random, who)),
    };
    return { ...who, record, isBare: isBare(i) };
  });
  await insertAll(
    db,
    customer,
    customers.map(({ record }) => record),
  );
  await insertAll(db, socialAccount, customers.flatMap(keyChain));
  return customers;
}

/**
 * Positions 0, 1 and 2 get three, two and one networks, and then it starts again; a bare customer
 * gets none. The position comes from flatMap as the second argument.
 */
function keyChain({ id, firstName, lastName, isBare }: DemoCustomer, i: number) {
  const handle = `${plain(firstName)}_${plain(lastName)}`;
  return ["twitter", "facebook", "instagram"].slice(0, isBare ? 0 : 3 - (i % 3)).map((network) => ({
    personId: id,
    network,
    handle,
    url: `https://social.example/${network}/${handle}`,
  }));
}
