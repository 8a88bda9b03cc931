/*
 * Lists, saves and switches the escalation methods of an organisation. A request holds the steps
 * as four comma-separated lists, while the table keeps one array of step objects: readSteps turns
 * the lists into steps, and the list handler joins them back. A save passes through methodForm,
 * which reads the values and checks them. Listing is limited to a client by clientScope, and
 * changes go through claimedOwn.
 */
import { and, asc, eq } from "drizzle-orm";
import type { RequestOf } from "../../contract/endpoint";
import { contactMethods, maxEscalationSteps } from "../../contract/notices/constants";
import type { escalation } from "../../contract/notices/events";
import { activeFilter } from "../core/records";
import { badInput } from "../core/refusal";
import { flag } from "../core/text";
import type { HandlersOf } from "../requests/endpoints";
import { saveForm } from "../requests/forms";
import { claimedOwn, clientScope, switchOwn } from "../requests/scope";
import { type EscalationStep, escalationMethod } from "../tables/notices";
import { checkFilled } from "./input";

/**
 * An id that is not in the list is refused, and so is NaN, which equals nothing.
 */
export function contactMethodOf(id: number) {
  const found = contactMethods.find(({ methodId }) => methodId === id);
  if (!found) throw badInput("There is no such contact method.");
  return found;
}

type Sent = Pick<RequestOf<typeof escalation.saveEscalationDetail>, "escalationHeader" | "escalationDetail">;
type Lists = Record<"contactMethodName" | "order" | "maxAttempts" | "intervalDays", string>;

/**
 * The contact methods decide how many steps there are, and the other lists must have as many
 * items. Methods "1,3" with order ",2" and attempts "3," give two steps: method 1 with a blank
 * order and 3 attempts, and method 3 with order 2 and blank attempts.
 */
function readSteps(sent: Lists): EscalationStep[] {
  // Splitting an empty string gives one empty item, which would become a step with method 0. An
  // empty list therefore means no steps, and then the other three lists are not read at all.
  const methods = sent.contactMethodName ? sent.contactMethodName.split(",") : [];
  const item = (list: string, i: number) => {
    const items = list.split(",");
    // A comma inside a value would move every later value to the next step.
    if (items.length !== methods.length)
      throw badInput("Please enter one value in each field, without commas.");
    // A blank item stays an empty string instead of being dropped, as later values would otherwise
    // move up to the wrong step.
    return items[i]?.trim() ?? "";
  };
  // Text that is not a number becomes NaN here and is refused later, when `check` looks up the
  // method.
  return methods.map((method, i) => ({
    contactMethodId: Number(method),
    order: item(sent.order, i),
    maxAttempts: item(sent.maxAttempts, i),
    intervalDays: item(sent.intervalDays, i),
  }));
}

const methodForm = {
  valuesOf: ({ escalationHeader: { headerName, active }, escalationDetail }: Sent) => ({
    name: headerName.trim(),
    steps: readSteps(escalationDetail),
    active: active === "Y",
  }),
  check({ name, steps = [] }: { name?: string; steps?: EscalationStep[] }) {
    checkFilled(name, "Please enter escalation method.");
    if (steps.length > maxEscalationSteps)
      throw badInput(`A method has ${maxEscalationSteps} steps at most.`);
    // Called only for its refusal of an unknown method; what it returns is not needed.
    for (const { contactMethodId } of steps) contactMethodOf(contactMethodId);
  },
};

export const escalationHandlers: HandlersOf<typeof escalation> = {
  getEscalationDetailList: async ({ db, caller, body }) => {
    const isOwn = eq(escalationMethod.clientId, clientScope(caller, body.clientId));
    const found = await db
      .select()
      .from(escalationMethod)
      .where(and(isOwn, activeFilter(escalationMethod, body.active)))
      .orderBy(asc(escalationMethod.id));
    return {
      escalationDetails: found.map(({ id, name, active, steps }) => {
        // Blank values are joined as well, so ",2" comes back just as it was sent. A method
        // without steps gives four empty strings.
        const joined = (field: keyof EscalationStep) => steps.map((step) => step[field]).join(",");
        return {
          headerId: id,
          headerName: name,
          active: flag(active),
          contactMethodId: joined("contactMethodId"),
          order: joined("order"),
          maxAttempts: joined("maxAttempts"),
          intervalDays: joined("intervalDays"),
        };
      }),
    };
  },

  // A copy is handed out, so whoever handles the answer cannot change the shared list.
  getContactMethodList: async () => ({ contactMethods: [...contactMethods] }),

  saveEscalationDetail: async (call) => {
    // A header id of 0 asks for a new method; any other must belong to the caller's organisation.
    const own = claimedOwn(call, call.body.escalationHeader.headerId);
    await saveForm(call.db, escalationMethod, own, call.body, methodForm);
    return {};
  },

  // `active` is the state before the switch and not the wanted one: the test sends "Y" for an
  // active method and then finds it as "N".
  statusUpdateEscalationDetail: async (call) =>
    switchOwn(call.db, escalationMethod, claimedOwn(call, call.body.escalationHeaderId), call.body.active),
};
