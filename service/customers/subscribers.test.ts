/*
 * Runs the customer requests against a started test service and checks the answers, including
 * their response codes. One customer is inserted up front with values picked to be awkward for the
 * search, and its id is shared by the tests through `poiId`. The other rows that the tests count
 * on, such as accounts with "AC-" and claims with "CL-", come with the service. Some tests add
 * rows of their own, and nothing is rolled back between them, so a new test has to allow for what
 * earlier ones left.
 */
import { eq, isNotNull } from "drizzle-orm";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { single } from "../core/database";
import { claim, customer, customerAlert, customerPayment } from "../tables/customers";
import { person } from "../tables/people";
import { type Person, startTestService, type TestService } from "../testing/service";
import { verificationKinds } from "./verification-kinds";

const root = "restBqCustomerProfileWsUrl";
/**
 * The organisation and project of `admin`. Requests spread this first and then override single
 * fields to ask from elsewhere.
 */
const here = { clientId: 11, userId: 105, projectId: 21 };
let service: TestService;
let admin: Person;
let poiId: number;

beforeAll(async () => {
  service = await startTestService();
  admin = await service.as("admin");
  const zoe = {
    firstName: "Zoë",
    lastName: "Quill",
    email: "ZQ@mail.example",
    address1: "12b Old Mill Road",
  };
  // Stored with punctuation on purpose: the search has to compare digits only.
  const phones = { homePhone: "+44 (20) 7946-0111", cellPhone: "07700 900222" };
  poiId = single(
    await service.db
      .insert(person)
      .values({ clientId: 11, projectId: 21, ...zoe, ...phones })
      .returning(),
  ).id;
  // The "_" and "%" are wildcards of SQL's `like`, so they show whether typed ones are escaped.
  await service.db
    .insert(customer)
    .values({ personId: poiId, accountNumber: "ZQ_77", businessName: "100% Café", identityDigits: "4321" });
});
afterAll(() => service.close());

/**
 * `more` comes last and so can replace any default, such as the window or the project.
 */
const search = (nameSearchFlag: string, name: string, more = {}, who = admin) =>
  who.call(root, "loadReachoutCustomers", {
    ...here,
    name,
    userName: "-1",
    customerGroup: "-1",
    nameSearchFlag,
    startPage: "1",
    endPage: "10",
    ...more,
  });
/**
 * A refusal without `pois` gives undefined rather than an empty list, so a test that expects []
 * does not pass by mistake on a refused request.
 */
const found = async (...asked: Parameters<typeof search>) =>
  (await search(...asked)).pois?.map((row) => row.poiId);

describe("the search", () => {
  // Finding exactly this customer matters for "_" and "%": as wildcards they would match others
  // too. "011107700" is the end of the home number followed by the start of the cell number, so a
  // match may not run across the two. "phone" has no digits and the blanks no text, and neither
  // may match everybody.
  test.each([
    ["F", "ZOE", true],
    ["L", " uil ", true],
    ["N", "q_7", true],
    ["N", "_", true],
    ["E", "ZQ", true],
    ["N", "q_", true],
    ["L", "qq", false],
    ["A", "%", true],
    ["A", "cafe", true],
    ["E", "zq@", true],
    ["P", "207946 01", true],
    ["P", "900-222", true],
    ["P", "011107700", false],
    ["P", "phone", false],
    ["L", "Zoë", false],
    ["F", "  ", false],
    ["L", "Lindqvist", false],
  ])("by %s for %j finds the customer: %s", async (flag, typed, isFound) => {
    expect(await found(flag, typed)).toEqual(isFound ? [poiId] : []);
  });

  // The rows from 11 to 20 must equal the slice from 10 to 20 of the first window, since rows
  // count from 1 and slices from 0. This needs at least 100 accounts with "AC-", but no more than
  // 200.
  test("gives windows that follow each other, of at most 100 rows, and none past the end", async () => {
    const first = await found("N", "AC-", { endPage: 5000 });
    expect(first).toHaveLength(100);
    expect(await found("N", "AC-", { startPage: 11, endPage: 20 })).toEqual(first?.slice(10, 20));
    expect(await found("N", "AC-", { startPage: 201, endPage: 210 })).toEqual([]);
    expect(await found("N", "AC-", { startPage: -9, endPage: 0 })).toEqual([]);
  });

  // A project within reach where nobody matches gives an empty list, while a project of another
  // organisation gives 404, as if it did not exist.
  test("stays within the project", async () => {
    const other = await service.as("admin.k");
    expect(await found("F", "Zoë", { projectId: 22 })).toEqual([]);
    expect(await found("F", "Zoë", { clientId: 12, projectId: 23 }, other)).toEqual([]);
    expect((await search("F", "Zoë", { clientId: 12 }, other)).responseCode).toBe(404);
    expect((await search("F", "a", { projectId: 23 })).responseCode).toBe(404);
  });
});

test("a profile is the customer's own, with the identity number masked", async () => {
  // One current alert and one past one, so that a count of "1" proves that past ones are left out.
  await service.db
    .insert(customerAlert)
    .values([true, false].map((isCurrent) => ({ personId: poiId, sentOn: "2024-01-05", isCurrent })));
  // Inserted oldest first, so the expected order, newest first, cannot come from the order of
  // insertion.
  await service.db.insert(customerPayment).values([
    { personId: poiId, paidOn: "2024-02-01", amount: 12.5, method: "Cash" },
    { personId: poiId, paidOn: "2024-03-01", amount: 7, method: "Check" },
  ]);
  expect(await admin.call(root, "getCustomerProfileDetails", { poiId, projectId: 21 })).toMatchObject({
    personalDetails: { fullName: "Zoë Quill", ssn: "XXX-XX-4321", dob: "", currentAlerts: "1" },
    socialMediaChain: [],
  });
  expect((await admin.call(root, "getPaymentHistory", { poiId })).history).toMatchObject([
    { paidDate: "Mar 1, 2024", paidAmount: "7.00" },
    { paidDate: "Feb 1, 2024", paidAmount: "12.50" },
  ]);
  // This customer has no device and no scores, which is answered with 201 and not with the 404 of
  // an unknown customer.
  expect((await admin.call(root, "getDeviceAndPlan", { poiId })).responseCode).toBe(201);
  expect((await admin.call(root, "getScoreHistory", { poiId })).responseCode).toBe(201);
  const { applicant } = await admin.call("restTavrelApplicantWsUrl", "getApplicantDataById", {
    ...here,
    applicantId: poiId,
  });
  // The single address line "12b Old Mill Road" is split into number and street, and the letter
  // stays with the number.
  expect(applicant?.personalDetails).toMatchObject({
    maskedSSN: "XXX-XX-4321",
    streetNo: "12b",
    streetName: "Old Mill Road",
  });
});

test("a verification's table name is a key and nothing else", async () => {
  const [anna = 0] = (await found("N", "AC-410001")) ?? [];
  const ask = (tableName: string) =>
    admin.call(root, "getCustomerProfileLinkDetails", { poiId: anna, tableName });
  // A set keeps equal answers once, so its size reaches 16 only if 16 kinds answer differently,
  // each from its own rows.
  const answers = new Set<string>();
  for (const kind of verificationKinds)
    answers.add(JSON.stringify((await ask(`Verifications.Tbtrn${kind}`)).customerProfileDetails));
  expect(answers.size).toBe(16);
  // "constructor" is there because plain objects inherit a property of that name, which a careless
  // lookup by key would find.
  for (const name of ["account", "constructor", "Verifications.TbtrnAddress; select 1"])
    expect((await ask(name)).responseCode).toBe(404);
});

test("no window opens on another organisation's customer, for the operator neither, nor on a member", async () => {
  const [foreign = 0] =
    (await found("N", "AC-", { clientId: 12, projectId: 23 }, await service.as("admin.k"))) ?? [];
  const member = single(
    await service.db.select().from(person).where(isNotNull(person.accountId)).orderBy(person.id).limit(1),
  );
  // The member gets a customer row, so that only the rule about members can keep this person out,
  // not a missing join partner.
  await service.db.insert(customer).values({ personId: member.id, accountNumber: "MEMBER" });
  expect(await found("N", "MEMBER")).toEqual([]);
  const days = { dailyShapeDate1: "", dailyShapeDate2: "", dailyShapeDate3: "", dailyShapeDate4: "" };
  const windows = [
    "getCustomerProfileDetails",
    "getCustomerProfileLinkDetails",
    "getAccountInfo",
    "getDeviceAndPlan",
    "getScoreHistory",
    "getPaymentHistory",
    "getNoteHistory",
    "getAlertHistory",
    "getBqCustomerProfileDetails",
    "loadHistoricalAndPredictiveAnalysis",
  ] as const;
  // The answer for an id that nobody has is the yardstick: a foreign customer and a member must
  // get the very same answer, so that it does not reveal that they exist.
  const unknown = await admin.call(root, "getAccountInfo", { poiId: 9_999_999 });
  expect(unknown.responseCode).toBe(404);
  for (const id of [foreign, member.id]) {
    // One body carries the fields of all the windows, so each is refused because of the person and
    // not for a missing field.
    const body = {
      poiId: id,
      projectId: 21,
      tableName: "Verifications.TbtrnAddress",
      month: 8,
      year: 2013,
      ...days,
    };
    // The second argument of `expect` puts the window's name into the failure message.
    for (const name of windows) expect(await admin.call(root, name, body), name).toEqual(unknown);
    expect(
      await admin.call("restTavrelApplicantWsUrl", "getApplicantDataById", { ...here, applicantId: id }),
    ).toEqual(unknown);
  }
});

test("a claim shows the asked party and that party's claims; without an id, the highest-scored", async () => {
  const ask = (claimDataId: number, profilePage: string, who = admin, place = here) =>
    who.call("restDrumoMatrelWsUrl", "getMatrelProfileData", { ...place, claimDataId, profilePage });
  const patient = await ask(-1, "PATIENT");
  expect(patient.matrelProfileData).toMatchObject({ fullName: "Anna Abbott", score: "912" });
  expect(patient.claimDataList?.map((row) => row.claimId)).toEqual(["CL-7301", "CL-7302", "CL-7303"]);
  // Looked up by its number, because the request needs the database's own id.
  const { id } = single(await service.db.select().from(claim).where(eq(claim.number, "CL-7304")));
  expect((await ask(id, "PROVIDER")).matrelProfileData).toMatchObject({
    facilityName: "Ashford Family Clinic",
    score: "540",
  });
  // One person in two roles of a claim gives one row that names both.
  expect((await ask(id, "INSURED")).claimDataList).toMatchObject([{ role: "Patient, Insured" }]);
  // An unknown party is no error: only the fields that belong to the claim itself remain.
  expect((await ask(id, "NOBODY")).matrelProfileData).toEqual({ subModel: "Distance", score: "540" });
  const [other, there] = [await service.as("admin.k"), { ...here, clientId: 12, projectId: 23 }];
  // Another organisation's claim is not found, whereas asking without an id where there is none to
  // show gives 201.
  expect((await ask(id, "PATIENT", other, there)).responseCode).toBe(404);
  expect((await ask(-1, "PATIENT", other, there)).responseCode).toBe(201);
});

test("segments are added, renamed and switched within one organisation", async () => {
  const config = "restConfigurationWsUrl";
  const other = await service.as("admin.k");
  // The id 0 adds a segment, any other renames that one. Only the response code is returned, which
  // is all that the checks compare.
  const save = async (customerGroupId: number, customerGroupName: string, who = admin, clientId = 11) =>
    (
      await who.call(config, "saveCustomerGroup", {
        userId: 0,
        clientId,
        customerGroup: { customerGroupId, customerGroupName, active: "Y" },
      })
    ).responseCode;
  const last = async (active: string) =>
    (await admin.call(config, "getCustomerGroupList", { ...here, active })).customerGroup?.at(-1);
  // The elements are awaited in turn, so the first name is stored before the second is tried. The
  // codes mean saved, name taken regardless of case, and blank name.
  expect([await save(0, " Night Owls "), await save(0, "night owls"), await save(0, "  ")]).toEqual([
    100, 297, 204,
  ]);
  // The list is ordered by id, so its last entry is the segment just added. "-1" asks for active
  // and inactive ones alike.
  const id = Number((await last("-1"))?.customerGroupId);
  const status = { userId: 0, customerGroupId: id, active: "Y" } as const;
  expect(
    (await other.call(config, "statusUpdateCustomerGroup", { ...status, clientId: 12 })).responseCode,
  ).toBe(404);
  // Another organisation cannot rename this segment, but may use the same name for one of its own.
  expect([await save(id, "Taken", other, 12), await save(0, "Night Owls", other, 12)]).toEqual([404, 100]);
  // Sent twice to show that a repeated click does not switch the segment back on.
  for (const _repeated of [1, 2])
    await admin.call(config, "statusUpdateCustomerGroup", { ...status, clientId: 11 });
  expect(await last("-1")).toEqual({ customerGroupId: id, customerGroupName: "Night Owls", active: "N" });
  expect((await last("Y"))?.customerGroupId).not.toBe(id);
  // An inactive one has the name, and the refusal says so.
  expect(await save(0, "Night Owls")).toBe(400);
  // Renaming to a taken name is refused as adding one is. The second save also makes the segment
  // active again, because the form sends "Y".
  expect([await save(id, "Deal Chaser"), await save(id, "Larks")]).toEqual([297, 100]);
  expect(await last("Y")).toMatchObject({ customerGroupName: "Larks", active: "Y" });
});
