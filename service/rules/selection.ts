import { and, asc, eq, inArray, isNotNull, or, type SQL, sql } from "drizzle-orm";
import { type Db, isOneOf } from "../core/database";
import { parseIds } from "../core/records";
import { notFound, Refusal } from "../core/refusal";
import { isAt } from "../people/shared";
import { customer } from "../tables/customers";
import { person } from "../tables/people";
import { rule } from "../tables/rules";
import { type Rule, ruleCondition } from "./conditions";
import { everybody } from "./sources";

interface Project {
  id: number;
  timeZone: string;
}

export interface Selection {
  /** The rules that select, without those that exclude. */
  rules: Rule[];
  /** On `everybody`. */
  condition: SQL;
  timeZone: string;
}

/** The editor also sends "0" for no rule. */
export const parseRuleIds = (joined: string | undefined) => parseIds(joined).filter((id) => id > 0);

/** These rules of a project. An id of any other is refused like one that does not exist. */
export async function rulesOf(db: Db, projectId: number, ids: readonly number[]): Promise<Rule[]> {
  const found = await db
    .select()
    .from(rule)
    .where(and(eq(rule.projectId, projectId), inArray(rule.id, [...ids])))
    .orderBy(asc(rule.id));
  if (found.length < new Set(ids).size) throw notFound();
  return found;
}

/** Planning time grows steeply with the rows: 320 with a target took under a second, 3,000 took minutes. */
const maxRowsTogether = 256;

/** The active people of a project whom any of `rules` matches and none of `excluding`. */
export async function selectionOf(
  db: Db,
  { id, timeZone }: Project,
  rules: Rule[],
  excluding: Rule[] = [],
): Promise<Selection> {
  if ([...rules, ...excluding].flatMap(({ criteria }) => criteria).length > maxRowsTogether)
    throw new Refusal(
      400,
      `These rules have more than ${maxRowsTogether} criteria rows together. Choose fewer.`,
    );
  const anyOf = (some: Rule[]) => or(...some.map((one) => ruleCondition(one, timeZone))) ?? sql`false`;
  // A comparison with an empty field is null, which excludes nobody.
  const condition = sql`${await isAt(db, id)} and ${person.active}
    and ${anyOf(rules)} and (${anyOf(excluding)}) is not true`;
  return { rules, condition, timeZone };
}

interface EventRecipients {
  ruleIds: readonly number[];
  excludeRuleIds?: readonly number[];
  /** Of the customers, only those of these segments; without a list, all. Members belong to none. */
  segmentIds?: readonly number[];
}

/**
 * Whom an event reaches, for the counts and the sends alike. An inactive rule counts for nothing, and an exclude rule
 * excludes in whichever list it stands.
 */
export async function eventSelection(
  db: Db,
  project: Project,
  { ruleIds, excludeRuleIds = [], segmentIds }: EventRecipients,
): Promise<Selection> {
  const active = (await rulesOf(db, project.id, [...ruleIds, ...excludeRuleIds])).filter((one) => one.active);
  const excluding = active.filter(
    ({ id, excludeFlag }) => excludeFlag !== "N" || excludeRuleIds.includes(id),
  );
  const selecting = active.filter((one) => !excluding.includes(one));
  const selection = await selectionOf(db, project, selecting, excluding);
  if (!segmentIds) return selection;
  const isMeant = or(isNotNull(person.accountId), isOneOf(customer.segmentId, segmentIds));
  return { ...selection, condition: sql`${selection.condition} and ${isMeant}` };
}

/**
 * The ids of the people whom an event reaches, each once, as a subquery in parentheses:
 * `inArray(person.id, await selectedPeople(…))`. Without a rule it selects nobody.
 */
export async function selectedPeople(...event: Parameters<typeof eventSelection>): Promise<SQL> {
  const { condition } = await eventSelection(...event);
  return sql`(select ${person.id} from ${everybody} where ${condition})`;
}
