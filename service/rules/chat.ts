import { and, asc, eq, inArray, sql } from "drizzle-orm";
import type { rules } from "../../contract/rules";
import { checkedName, checkName, unlessDuplicate } from "../core/records";
import { notFound } from "../core/refusal";
import { flag, oneLine } from "../core/text";
import type { Handlers } from "../requests/endpoints";
import { changedBy, saveForm } from "../requests/forms";
import { ALL, claimedProject, projectScope, switchOwn } from "../requests/scope";
import { chatCategory, chatSynonym, chatTerm } from "../tables/rules";
import { assertRoomForWord } from "./chat-import";
import { type Asker, ownToSave, reachedRow } from "./scope";

type Word = typeof chatTerm | typeof chatSynonym;

/** A condition on terms or synonyms: only their category names a project. */
async function isReached({ db, caller }: Asker, table: Word) {
  const categories = db
    .select({ id: chatCategory.id })
    .from(chatCategory)
    .where(inArray(chatCategory.projectId, await projectScope(db, caller)));
  const isTermReached = inArray(chatTerm.categoryId, categories);
  if (table === chatTerm) return isTermReached;
  return inArray(chatSynonym.termId, db.select({ id: chatTerm.id }).from(chatTerm).where(isTermReached));
}

async function assertTermReached(asker: Asker, id: number) {
  const isThis = and(eq(chatTerm.id, id), await isReached(asker, chatTerm));
  if ((await asker.db.$count(chatTerm, isThis)) === 0) throw notFound();
}

async function changeWord(
  asker: Asker,
  table: Word,
  id: number,
  changes: (stored: { name: string }) => { name?: string; active?: boolean },
) {
  const isWord = and(eq(table.id, id), await isReached(asker, table));
  await asker.db.transaction(async (tx) => {
    const [stored] = await tx.select({ name: table.name }).from(table).where(isWord).for("no key update");
    if (!stored) throw notFound();
    // The name is among them, since a form may have changed nothing.
    await tx
      .update(table)
      .set({ ...stored, ...changes(stored) })
      .where(eq(table.id, id));
  });
}

/** A form whose one field is the name. */
const nameIn = <Field extends string>(field: Field) => ({
  valuesOf: (sent: Record<Field, string>) => ({ name: oneLine(sent[field]) }),
  check: ({ name }: { name?: string }) => checkName(name),
});
const [categoryForm, termForm, synonymForm] = [
  nameIn("categoryName"),
  nameIn("subjectActionName"),
  nameIn("synonymName"),
];

const activeSynonyms = sql<string[]>`coalesce(
  array_agg(${chatSynonym.name} order by ${chatSynonym.id}) filter (where ${chatSynonym.active}), '{}')`;

export const chatHandlers: Handlers<typeof rules>["restOstrelWsUrl"] = {
  loadCategories: async (call) => {
    const { categoryId } = call.body;
    const project = await claimedProject(call.db, call.caller, call.body);
    const which = categoryId === ALL ? undefined : eq(chatCategory.id, categoryId);
    const rows = await call.db
      .select()
      .from(chatCategory)
      .where(and(eq(chatCategory.projectId, project.id), which))
      .orderBy(asc(chatCategory.id));
    return {
      categories: rows.map(({ id, name, active }) => ({ id, categoryName: name, active: flag(active) })),
    };
  },
  saveOrUpdateCategory: async (call) => {
    const { db, body } = call;
    const { id: projectId } = await claimedProject(db, call.caller, body);
    const own = await ownToSave(call, chatCategory, body.categoryId);
    await unlessDuplicate(saveForm(db, chatCategory, own, body, categoryForm, { projectId }));
    return {};
  },
  inActivateCategory: async (call) => {
    const own = await reachedRow(call, chatCategory, call.body.categoryId);
    return switchOwn(call.db, chatCategory, own, call.body.activeStatus);
  },

  loadSubjectAction: async (call) => {
    const category = await reachedRow(call, chatCategory, call.body.categoryId);
    const rows = await call.db
      .select({
        subjectActionId: chatTerm.id,
        subjectActionName: chatTerm.name,
        categoryId: chatTerm.categoryId,
        active: chatTerm.active,
        synonyms: activeSynonyms,
      })
      .from(chatTerm)
      .leftJoin(chatSynonym, eq(chatSynonym.termId, chatTerm.id))
      .where(and(eq(chatTerm.categoryId, category.id), eq(chatTerm.kind, call.body.flag)))
      .groupBy(chatTerm.id)
      .orderBy(asc(chatTerm.id));
    return { subjectActions: rows.map((row) => ({ ...row, active: flag(row.active) })) };
  },
  saveOrUpdateSubjectAction: async (call) => {
    const { db, body } = call;
    const { id: categoryId } = await reachedRow(call, chatCategory, body.categoryId);
    const kind = body.isSubject === "1" ? "Subject" : "Action";
    const name = checkedName(body.subjectActionName);
    if (body.subjectActionId === 0) await assertRoomForWord(db, call.caller.clientId);
    await unlessDuplicate(
      body.subjectActionId === 0
        ? db.insert(chatTerm).values({ categoryId, kind, name })
        : changeWord(call, chatTerm, body.subjectActionId, (stored) => changedBy(stored, body, termForm)),
    );
    return {};
  },
  inActivateSubjectAction: async (call) => {
    // The request carries the status that the page shows.
    await changeWord(call, chatTerm, call.body.subjectActionId, () => ({ active: call.body.active === "N" }));
    return { resultFlag: true };
  },

  loadSynonyms: async (call) => {
    const { subjectActionId } = call.body;
    await assertTermReached(call, subjectActionId);
    const rows = await call.db
      .select()
      .from(chatSynonym)
      .where(eq(chatSynonym.termId, subjectActionId))
      .orderBy(asc(chatSynonym.id));
    return {
      synonyms: rows.map(({ id, name, active }) => ({
        synonymId: id,
        synonymName: name,
        subjectActionId,
        active: flag(active),
      })),
    };
  },
  saveOrUpdateSynonyms: async (call) => {
    const { db, body } = call;
    const { subjectActionId: termId, synonymId } = body;
    await assertTermReached(call, termId);
    const name = checkedName(body.synonymName);
    if (synonymId === 0) await assertRoomForWord(db, call.caller.clientId);
    await unlessDuplicate(
      synonymId === 0
        ? db.insert(chatSynonym).values({ termId, name })
        : changeWord(call, chatSynonym, synonymId, (stored) => changedBy(stored, body, synonymForm)),
    );
    return {};
  },
  inActivateSynonym: async (call) => {
    await changeWord(call, chatSynonym, call.body.synonymId, () => ({ active: call.body.active === "N" }));
    return {};
  },
};
