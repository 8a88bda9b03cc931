/*
 * Works out what a message says, how it goes out and whom it is for, and leaves the sending to
 * `deliver`. One handler sends a stored event to the people its rules select; the other sends a
 * typed text to people picked by hand. Both return a project, a method, a content and a condition
 * on `person`, read within the transaction they are given. The picking itself starts from
 * `getPoiList`, which lists the people of a project.
 */
import { asc, eq, inArray, sql } from "drizzle-orm";
import type { recipients, sends } from "../../contract/notices";
import { isOneOf, single } from "../core/database";
import { Refusal } from "../core/refusal";
import { screenText } from "../core/screen-texts";
import { rowWindow } from "../core/search";
import { decodedText } from "../core/text";
import { markIfShared } from "../identity/shown-names";
import { isAt } from "../people/shared";
import { hasMerelyJoined } from "../reference/user-types";
import type { HandlersOf } from "../requests/endpoints";
import { ownRow, projectFor } from "../requests/scope";
import { selectedPeople } from "../rules/shared";
import { client } from "../tables/clients";
import { customer } from "../tables/customers";
import { notificationEvent } from "../tables/notices";
import { account, person } from "../tables/people";
import { rule } from "../tables/rules";
import { deliver, isActive } from "./delivery";
import { contactMethodOf } from "./escalation";
import { knownIds, placeOf } from "./input";
import { templateFor, textFor } from "./templates";

export const sendHandlers: HandlersOf<typeof sends> = {
  sendNotificationsToAllPOIs: (call) =>
    deliver(call, async (tx) => {
      const { caller, body } = call;
      const event = await ownRow(tx, notificationEvent, body.eventNotificationID, caller.clientId);
      if (!event.active) throw new Refusal(409, "This event is inactive.");
      const rules = await tx.select().from(rule).where(isOneOf(rule.id, event.ruleIds));
      // One active rule among several is enough to go on; with rules A and B both inactive the
      // answer names "A, B". An event without rules passes this check, as there is no name to
      // report.
      if (rules.length > 0 && !rules.some(({ active }) => active))
        throw new Refusal(409, `Inactive rule: ${rules.map(({ name }) => name).join(", ")}`);
      const project = await projectFor(tx, caller, event.projectId);
      const method = contactMethodOf(body.contactMethodId);
      // The column is chosen by the channel, so "sms" reads `smsText`. A custom message replaces
      // the stored text even if it is blank.
      const text = body.isCustomMessage ? decodedText(body.customMessage) : event[`${method.channel}Text`];
      // An event without an e-mail text of its own sends its template.
      const templateId =
        method.channel === "email" && !body.isCustomMessage && !text.trim() && event.mailTemplateId;
      // A false or missing template id is passed on as it is, and the content below then falls
      // back to the event's name and text.
      const template =
        templateId &&
        textFor(await templateFor(tx, caller.clientId, templateId), body.languageId ?? caller.languageId);
      return {
        projectId: project.id,
        method,
        content: template || { subject: event.name, text },
        to: inArray(person.id, await selectedPeople(tx, project, event)),
      };
    }),

  sendNotificationToPOI: (call) =>
    deliver(call, async (tx) => {
      const { caller, body } = call;
      const { clientId, projectId } = await placeOf(tx, caller, body);
      // The ids come from the request, so they are looked up among the people of this client.
      const ids = await knownIds(tx, person, body.recipientsAddress, eq(person.clientId, clientId));
      const { name } = single(await tx.select().from(client).where(eq(client.id, clientId)));
      const subject = await screenText(tx, caller.languageId, "notice_messageFrom", "{client}", {
        client: name,
      });
      return {
        projectId,
        method: contactMethodOf(body.contactMethodId),
        content: { subject, text: decodedText(body.messageText) },
        to: isOneOf(person.id, ids),
      };
    }),
};

export const recipientHandlers: HandlersOf<typeof recipients> = {
  getPoiList: async ({ db, caller, body }) => {
    // The page asks for everybody at once.
    const { offset, limit } = rowWindow(body.fromPageNumber, body.toPageNumber, Number.POSITIVE_INFINITY);
    // The left joins keep people who have no account or no customer record. Whoever has no account
    // is called a customer before the stakeholder check is reached. The mark takes the login name
    // first, else the account number, and the id as last sort key keeps pages stable where names
    // are equal.
    return {
      poi: await db
        .select({
          poiId: person.id,
          firstName: person.firstName,
          lastName: person.lastName,
          active: sql<"Y" | "N">`case when ${isActive} then 'Y' else 'N' end`,
          outsider: sql<"customer" | "stakeholder" | "">`case when ${person.accountId} is null then 'customer'
            when ${hasMerelyJoined} then 'stakeholder' else '' end`,
          mark: markIfShared(
            sql`${person.searchFirstName} || ' ' || ${person.searchLastName}`,
            sql`coalesce(${account.loginName}, ${customer.accountNumber})`,
          ),
        })
        .from(person)
        .leftJoin(account, eq(account.id, person.accountId))
        .leftJoin(customer, eq(customer.personId, person.id))
        .where(await isAt(db, (await placeOf(db, caller, body)).projectId))
        .orderBy(asc(person.searchFirstName), asc(person.searchLastName), asc(person.id))
        .offset(offset)
        .limit(limit),
    };
  },
};
