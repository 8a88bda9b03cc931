/*
 * Answers the requests of a customer's profile: a search over one project's customers, then
 * separate panels about a single customer. Most handlers go through `aboutCustomer`, so
 * `customerFor` runs first and the inner function receives the customer row, which it reshapes
 * into display texts, with further queries by that row's id where needed. The others call
 * `claimedProject` or `customerFor` themselves before anything else. Absent data has two forms:
 * device plan and scores throw `noData`, while payments, notes and alerts answer with an empty
 * `history`.
 */
import { and, eq } from "drizzle-orm";
import type { customers } from "../../contract/customers";
import { shownMoment } from "../core/dates";
import { notFound, Refusal } from "../core/refusal";
import { rowWindow } from "../core/search";
import type { Call, Handlers } from "../requests/endpoints";
import { ALL, claimedProject } from "../requests/scope";
import { customer } from "../tables/customers";
import { fullNameOf, maskedIdentity, shownAmount, shownDay, shownGender } from "./formats";
import { type Customer, customerFor } from "./scope";
import * as queries from "./subscriber-queries";
import { kindByTableName } from "./verification-kinds";

/**
 * Keys go out as `iconCode`, values are stems of class names. The order written here is the order
 * of the list in the answer.
 */
const icons = {
  "Account Info": "icon_account_info",
  "Device & Plan": "icon_deviceplan",
  "Payment History": "icon_payment_history",
  "Note History": "icon_note_history",
  "Alert History": "icon_alert_history",
  "Score History": "icon_score_history",
  "Social Network": "icon_social_network",
  "Third Party Data": "icon_3rdparty",
};

/**
 * A function, so that each throw gets an object of its own. Throwing replaces the whole answer of
 * the handler.
 */
export const noData = () => new Refusal(201, "No Record(s) Found");

/** A handler that gets the customer of its request, once the guard has let it through. */
const aboutCustomer =
  <Body extends { poiId: number }, Answer>(answer: (who: Customer, call: Call<Body>) => Promise<Answer>) =>
  async (call: Call<Body>) =>
    answer(await customerFor(call.db, call.caller, call.body.poiId), call);

/**
 * `satisfies` checks names and answers against the contract. Because of `Partial`, an endpoint
 * that is left out here raises no type error.
 */
export const subscriberHandlers = {
  loadReachoutCustomers: async ({ db, caller, body }) => {
    const { id: projectId } = await claimedProject(db, caller, body);
    // The flag picks a function that builds the condition. An unknown flag is refused even if no
    // name is being searched for, since this check comes first.
    const matches = queries.searchedFields.get(body.nameSearchFlag);
    if (!matches) throw new Refusal(400, "Customers cannot be searched by this field.");
    // The name is a text and the group a number, hence the two ways of comparing with `ALL`. `and`
    // skips undefined parts, so with both set to `ALL` only the project bounds the result.
    const filter = and(
      body.name === String(ALL) ? undefined : matches(body.name),
      body.customerGroup === ALL ? undefined : eq(customer.segmentId, body.customerGroup),
    );
    return {
      pois: await queries.findCustomers(db, projectId, filter, rowWindow(body.startPage, body.endPage)),
    };
  },
  getCustomerProfileDetails: aboutCustomer(async (who, { db }) => ({
    personalDetails: {
      fullName: fullNameOf(who),
      ssn: maskedIdentity(who.identityDigits),
      dob: shownDay(who.dateOfBirth),
      gender: shownGender(who.gender),
      currentAlerts: String(await queries.currentAlertCount(db, who.id)),
      currentBill: shownAmount(who.currentBill),
      address1: who.address1,
      city: who.city,
      state: who.state,
      zip: who.zip,
      language: who.language,
      customerGroup: who.segment,
      email: who.email ?? "",
      homePhone: who.homePhone,
    },
    socialMediaChain: await queries.keyChain(db, who.id),
  })),
  // The customer is settled before the table name is looked at, and the query takes the id of the
  // row found, not the one sent.
  getCustomerProfileLinkDetails: async ({ db, caller, body }) => {
    const { id } = await customerFor(db, caller, body.poiId);
    const kind = kindByTableName.get(body.tableName);
    if (!kind) throw notFound();
    return { customerProfileDetails: await queries.verifications(db, id, kind) };
  },
  getIconByClientId: async ({ db, caller, body }) => {
    // Called only for its refusal. The list below is the same for every project.
    await claimedProject(db, caller, body);
    // For example, "Account Info" comes out with the class "icon_account_info_active".
    return {
      iconList: Object.entries(icons).map(([iconCode, name]) => ({
        iconCode,
        iconClassName: `${name}_active`,
        isVisible: "Y",
      })),
    };
  },
  getAccountInfo: aboutCustomer(async (who) => ({
    ...who.accountInfo,
    acct_Id: String(who.id),
    acct_Nbr: who.accountNumber,
    acct_Orgnl_Srv_Dt: shownDay(who.customerSince),
  })),
  getDeviceAndPlan: aboutCustomer(async ({ devicePlan }) => {
    if (!devicePlan) throw noData();
    return devicePlan;
  }),
  getScoreHistory: aboutCustomer(async (who) => {
    // `?.toString()` keeps a zero as "0" and turns a missing value into undefined.
    const scores = {
      livetimeValueScore: who.lifetimeValue?.toString(),
      churnRank: who.churnRank?.toString(),
      revenueRankCode: who.revenueRank ?? undefined,
      segmentScore: who.segmentScore?.toString(),
    };
    // The test runs on texts, where "0" is truthy, so a customer whose only score is 0 still has a
    // score history.
    if (!Object.values(scores).some(Boolean)) throw noData();
    return scores;
  }),
  getPaymentHistory: aboutCustomer(async ({ id }, { db }) => ({
    history: (await queries.payments(db, id)).map((payment) => ({
      paidDate: shownDay(payment.paidOn),
      paidAmount: shownAmount(payment.amount),
      paymentMethodDescription: payment.method,
      paymentSourceDescription: payment.source,
    })),
  })),
  getNoteHistory: aboutCustomer(async ({ id, timeZone }, { db }) => {
    // A moment that is missing, such as the end of a note, becomes an empty text. Others are shown
    // in the customer's time zone, not the caller's.
    const shown = (moment: Date | null) =>
      moment ? shownMoment(moment, "both", { languageId: 1, timeZone }) : "";
    return {
      history: (await queries.notes(db, id)).map((note) => ({
        startTime: shown(note.startedAt),
        endTime: shown(note.endedAt),
        callResolutionType: note.resolutionType,
        workGroup: note.workGroup,
        resolutionCode: note.resolutionCode,
        callNotes: note.text,
      })),
    };
  }),
  getAlertHistory: aboutCustomer(async ({ id }, { db }) => ({
    history: (await queries.alerts(db, id)).map((alert) => ({
      alertDate: shownDay(alert.sentOn),
      resolutionName: alert.contactMethod,
      notes: alert.text,
    })),
  })),
} satisfies Partial<Handlers<typeof customers>["restBqCustomerProfileWsUrl"]>;
