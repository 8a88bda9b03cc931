import { and, asc, eq, sql } from "drizzle-orm";
import type { rules } from "../../contract/rules";
import { checkedName, unlessDuplicate } from "../core/records";
import { notFound } from "../core/refusal";
import { flag } from "../core/text";
import type { Handlers } from "../requests/endpoints";
import { ALL, changeOwn, claimedProject, saveOwn, switchOwn } from "../requests/scope";
import { chatCategory, chatSynonym, chatTerm } from "../tables/rules";
import { type Asker, reachedRow } from "./scope";

async function reachedTerm(asker: Asker, id: number) {
  const [found] = await asker.db.select().from(chatTerm).where(eq(chatTerm.id, id));
  if (!found) throw notFound();
  await reachedRow(asker, chatCategory, found.categoryId);
  return found;
}

async function assertSynonymReached(asker: Asker, id: number) {
  const [found] = await asker.db.select().from(chatSynonym).where(eq(chatSynonym.id, id));
  if (!found) throw notFound();
  await reachedTerm(asker, found.termId);
}

/** Its row was reached by way of the category, which holds the client. */
async function switchReached(
  { db }: Asker,
  table: typeof chatTerm | typeof chatSynonym,
  id: number,
  shown: "Y" | "N",
) {
  await db
    .update(table)
    .set({ active: shown === "N" })
    .where(eq(table.id, id));
  return {};
}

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
    const { id: projectId, clientId } = await claimedProject(db, call.caller, body);
    const name = checkedName(body.categoryName);
    const own = { id: body.categoryId, clientId };
    if (own.id !== 0) await reachedRow(call, chatCategory, own.id);
    await unlessDuplicate(
      own.id === 0
        ? saveOwn(db, chatCategory, own, { projectId, name })
        : changeOwn(db, chatCategory, own, { name }),
    );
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
    const values = {
      categoryId: (await reachedRow(call, chatCategory, body.categoryId)).id,
      kind: body.isSubject === "1" ? ("Subject" as const) : ("Action" as const),
      name: checkedName(body.subjectActionName),
    };
    if (body.subjectActionId !== 0) await reachedTerm(call, body.subjectActionId);
    await unlessDuplicate(
      body.subjectActionId === 0
        ? db.insert(chatTerm).values(values)
        : db.update(chatTerm).set(values).where(eq(chatTerm.id, body.subjectActionId)),
    );
    return {};
  },
  inActivateSubjectAction: async (call) => {
    const { id } = await reachedTerm(call, call.body.subjectActionId);
    await switchReached(call, chatTerm, id, call.body.active);
    return { resultFlag: true };
  },

  loadSynonyms: async (call) => {
    const term = await reachedTerm(call, call.body.subjectActionId);
    const rows = await call.db
      .select()
      .from(chatSynonym)
      .where(eq(chatSynonym.termId, term.id))
      .orderBy(asc(chatSynonym.id));
    return {
      synonyms: rows.map(({ id, name, active }) => ({
        synonymId: id,
        synonymName: name,
        subjectActionId: term.id,
        active: flag(active),
      })),
    };
  },
  saveOrUpdateSynonyms: async (call) => {
    const { db, body } = call;
    const term = await reachedTerm(call, body.subjectActionId);
    const name = checkedName(body.synonymName);
    if (body.synonymId !== 0) await assertSynonymReached(call, body.synonymId);
    await unlessDuplicate(
      body.synonymId === 0
        ? db.insert(chatSynonym).values({ termId: term.id, name })
        : db.update(chatSynonym).set({ name }).where(eq(chatSynonym.id, body.synonymId)),
    );
    return {};
  },
  inActivateSynonym: async (call) => {
    await assertSynonymReached(call, call.body.synonymId);
    return switchReached(call, chatSynonym, call.body.synonymId, call.body.active);
  },
};
