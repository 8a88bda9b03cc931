/*
 * Keeps the options of an event, linked into a tree by parentId, for two channels, voice and sms.
 * Both sets of handlers load their options through readTree, which settles the project and event,
 * and optionOf then refuses ids that are not among them. Saves for either channel go through
 * saveOption. It locks the project row, as the voice delete does, so that what was checked on the
 * tree still holds at the write. Voice options are listed flat, sms options as nested nodes.
 */
import { and, asc, eq, inArray, isNull } from "drizzle-orm";
import type { ivrOptions, SmsNode, smsOptions } from "../../contract/notices/events";
import { type Db, single } from "../core/database";
import { assertRoom } from "../core/list-limit";
import { lockRow, parseIds } from "../core/records";
import { badInput, notFound } from "../core/refusal";
import { decodedText, flag } from "../core/text";
import type { Caller } from "../requests/caller";
import type { Call, HandlersOf } from "../requests/endpoints";
import { changedBy, enteredBy, type FormOf, type SentForm } from "../requests/forms";
import { project } from "../tables/clients";
import { eventOption } from "../tables/notices";
import { eventOf } from "./events";
import { checkFilled, type Place, placeOf } from "./input";

type Option = typeof eventOption.$inferSelect;
type Tree = Place & { eventId: number; channel: Option["channel"] };

/** The options of an event on one channel. Those of event 0 are the caller's own. */
async function readTree(db: Db, caller: Caller, claimed: Tree) {
  const place = await placeOf(db, caller, claimed);
  const eventId = claimed.eventId === 0 ? null : (await eventOf(db, place, claimed.eventId)).id;
  // Spread into a new option as it is. The author is stored for options of an event too, though
  // the query filters by author just where there is no event.
  const owner = { projectId: place.projectId, eventId, authorId: caller.userId, channel: claimed.channel };
  const ofEvent = eventId
    ? eq(eventOption.eventId, eventId)
    : and(isNull(eventOption.eventId), eq(eventOption.authorId, caller.userId));
  const options = await db
    .select()
    .from(eventOption)
    .where(and(eq(eventOption.projectId, place.projectId), eq(eventOption.channel, claimed.channel), ofEvent))
    .orderBy(asc(eventOption.id));
  return { owner, options };
}

/**
 * Searches the loaded tree instead of the table, so an id from another project, event or channel
 * is refused like one that does not exist.
 */
function optionOf(options: Option[], id: number): Option {
  const found = options.find((option) => option.id === id);
  if (!found) throw notFound();
  return found;
}

type Values = Pick<typeof eventOption.$inferInsert, "name" | "prefix" | "postfix"> & {
  /**
   * Null puts an option at the top level; requests say 0 for that.
   */
  parentId: number | null;
};

/** Stores an option, a new one for the id 0, and gives its id. */
const saveOption = <Body extends SentForm>(
  call: Call<Body>,
  tree: Tree,
  id: number,
  form: FormOf<Body, Values>,
) =>
  call.db.transaction(async (tx) => {
    // Locked before the tree is read. Otherwise two saves at once could put A under B and B under
    // A, each passing the check below on the old tree.
    await lockRow(tx, project, (await placeOf(tx, call.caller, tree)).projectId);
    const { owner, options } = await readTree(tx, call.caller, tree);
    if (id === 0) {
      await assertRoom(tx, eventOption.projectId, owner.projectId);
      const values = enteredBy(call.body, form);
      // Called for its refusal: a parent must be in the same tree.
      if (values.parentId !== null) optionOf(options, values.parentId);
      const added = await tx
        .insert(eventOption)
        .values({ ...owner, ...values })
        .returning();
      return single(added).id;
    }
    const changed = changedBy<Body, Values>(optionOf(options, id), call.body, form);
    // Climbs from the new parent to the top. With 3 under 2 and 2 under 1, moving 1 under 3 visits
    // 3, 2 and then 1, and is refused. An unchanged parent is undefined here, which skips the
    // climb.
    for (let above = changed.parentId ?? null; above !== null; above = optionOf(options, above).parentId)
      if (above === id) throw badInput("An option cannot follow itself or one of its own follow-ups.");
    // The id is set to itself because Drizzle refuses an update without values, as when nothing
    // was changed.
    await tx
      .update(eventOption)
      .set({ ...changed, id })
      .where(eq(eventOption.id, id));
    return id;
  });

async function listIvrOptions({ db, caller, body }: Call<Place & { eventId: number }>) {
  const { options } = await readTree(db, caller, { ...body, channel: "voice" });
  // The editor's first row can only hold a top-level choice.
  const first = options.find(({ parentId }) => parentId === null);
  // The sort is stable, so just the first top-level option moves: ids 4 (under 7), 7 and 9 become
  // 7, 4, 9. Without a top-level option the order stays.
  return options
    .sort((a, b) => Number(b === first) - Number(a === first))
    .map(({ id, name, parentId }) => ({
      resolutionId: id,
      resolutionName: name,
      followUp: flag(parentId !== null),
      parentId: parentId ?? 0,
    }));
}

export const ivrHandlers: HandlersOf<typeof ivrOptions> = {
  getIvrOptionsForEvent: async (call) => ({ ivrOption: await listIvrOptions(call) }),
  getIVRResolutionOptions: async (call) => ({ ivrOptionList: await listIvrOptions(call) }),

  saveIvrOptionForEvent: async (call) => {
    const { eventId, resolutionId, followUp, parentId } = call.body.ivrOption;
    if (followUp === "Y" && parentId === 0) throw badInput("Please select the parent");
    // The event comes from the option itself. A parent sent without followUp "Y" is dropped, and
    // the option goes to the top level.
    const id = await saveOption(call, { ...call.body, eventId, channel: "voice" }, resolutionId, {
      valuesOf: ({ ivrOption: sent }) => ({
        name: sent.resolutionName.trim(),
        parentId: sent.followUp === "Y" ? sent.parentId : null,
      }),
      check: ({ name }) => checkFilled(name, "Please insert the IVR options"),
    });
    return { resolutionId: id };
  },

  deleteIvrOptionForEvent: ({ db, caller, body }) =>
    db.transaction(async (tx) => {
      // The same lock as in saveOption, so no child can be added between the check for children
      // and the delete.
      await lockRow(tx, project, (await placeOf(tx, caller, body)).projectId);
      // Read by id alone to learn the event. This grants nothing: the option must still turn up in
      // the caller's tree. An unknown id falls back to event 0 and is refused there.
      const [named] = await tx
        .select()
        .from(eventOption)
        .where(eq(eventOption.id, body.ivrOption.resolutionId));
      const { options } = await readTree(tx, caller, {
        ...body,
        eventId: named?.eventId ?? 0,
        channel: "voice",
      });
      const { id } = optionOf(options, body.ivrOption.resolutionId);
      if (options.some(({ parentId }) => parentId === id))
        throw badInput("Unable to delete. Child record exists.");
      await tx.delete(eventOption).where(eq(eventOption.id, id));
      return { modifyStatus: true };
    }),
};

/**
 * Ends because saveOption keeps loops out of the tree. Siblings keep the order of their ids.
 */
const childrenOf = (options: Option[], parent: number | null): SmsNode[] =>
  options
    .filter(({ parentId }) => parentId === parent)
    .map(({ id, name, prefix, postfix }) => ({
      id,
      text: name,
      attributes: { body: prefix, postfixMessage: postfix },
      children: childrenOf(options, id),
    }));

export const smsHandlers: HandlersOf<typeof smsOptions> = {
  getSmsReponseMappingTree: async ({ db, caller, body }) => {
    const { options } = await readTree(db, caller, { ...body, channel: "sms" });
    const attributes = { body: "", postfixMessage: "" };
    // The root is no stored row. Its id 0 is what a save sends as parentId for a top-level option.
    return {
      responseOptionsTree: [{ id: 0, text: "Root", attributes, children: childrenOf(options, null) }],
    };
  },

  saveSmsReponseMappingTree: async (call) => {
    // The texts are decoded before the prefix is trimmed, so encoded blanks do not pass as a
    // filled prefix. The postfix keeps its outer blanks and may be empty.
    await saveOption(call, { ...call.body, channel: "sms" }, call.body.smsOptionId, {
      valuesOf: (sent) => ({
        name: sent.smsOptionText.trim(),
        prefix: decodedText(sent.smsBody).trim(),
        postfix: decodedText(sent.postfixMessage),
        parentId: sent.parentId || null,
      }),
      check({ name, prefix }) {
        checkFilled(name, "Please enter option name.");
        checkFilled(prefix, "Please enter Prefix Message.");
      },
    });
    return {};
  },

  deleteSmsReponseMappingTree: async ({ db, caller, body }) => {
    const { options } = await readTree(db, caller, { ...body, channel: "sms" });
    // Each id is looked up before anything is deleted, so one id from elsewhere refuses the whole
    // list.
    const ids = parseIds(body.smsOptionIds).map((id) => optionOf(options, id).id);
    await db.delete(eventOption).where(inArray(eventOption.id, ids));
    return {};
  },
};
