/*
 * Turns the filter text of a map page into SQL. The text is cut into tokens, which a recursive
 * reader consumes from left to right: alternatives, then conjunctions, then single terms. Field
 * names must be known to the layer, and values are bound as parameters of the type that their
 * field has. Each token must find its place, or the whole filter is refused.
 */
import { type SQL, sql } from "drizzle-orm";
import { parseDay } from "../core/days";
import { badInput } from "../core/refusal";
import type { FieldType, Layer } from "./layers";

const maxLength = 8000;
const maxDepth = 20;

/** A field of a layer as SQL over the rows of `features`. */
export function column(layer: Layer, field: string): SQL {
  const type = layer.fields.get(field);
  if (!type || type === "rows") throw badInput("The filter names an unknown field.");
  if (field === "PROJECTID") return sql`project_id`;
  if (type === "date") return sql`("time" at time zone 'UTC')::date`;
  if (type === "text") return sql`(attributes ->> ${field}::text)`;
  // One row with a text in a number's place must not fail the query.
  const value = sql`attributes -> ${field}::text`;
  return sql`(case when jsonb_typeof(${value}) = 'number' then (${value})::numeric end)`;
}

/** A day written as month, day and year, with "-" or "/" between them. */
export function dayValue(written: string): SQL {
  const day = parseDay(written.replaceAll("-", "/"));
  if (!day) throw badInput("A date must be written as MM-DD-YYYY.");
  return sql`${day}::date`;
}

function literal(token: string, type: FieldType | undefined): SQL {
  // The token goes on as text and is cast by the database, so long numbers lose no digits in a
  // JavaScript number.
  if (type === "number" && /^-?\d{1,20}(\.\d{1,20})?$/.test(token)) return sql`${token}::numeric`;
  if (type === "number" || !/^'.*'$/s.test(token)) throw badInput("A value does not fit its field.");
  // A doubled quote stands for one: 'O''Hara' becomes O'Hara.
  const text = token.slice(1, -1).replaceAll("''", "'");
  return type === "date" ? dayValue(text) : sql`${text}`;
}

class WhereReader {
  private position = 0;

  constructor(
    private readonly tokens: string[],
    private readonly layer: Layer,
  ) {}

  whole(): SQL {
    const condition = this.alternatives(0);
    if (this.position < this.tokens.length) throw badInput("The filter goes on after its end.");
    return condition;
  }

  /**
   * Past the end this gives an empty text, which fits neither a field nor a value and so ends in a
   * refusal.
   */
  private next = () => this.tokens[this.position++] ?? "";

  /**
   * Moves on only when the word matches. A quoted 'and' keeps its quotes here and so is not
   * mistaken for the word.
   */
  private take(word: string): boolean {
    const isNext = this.tokens[this.position]?.toUpperCase() === word;
    if (isNext) this.position++;
    return isNext;
  }

  private expect(word: string) {
    if (!this.take(word)) throw badInput(`The filter lacks "${word}".`);
  }

  /**
   * The brackets keep the grouping in SQL and also form the list after IN.
   */
  private series(separator: "OR" | "AND" | ",", read: () => SQL): SQL {
    const parts = [read()];
    while (this.take(separator)) parts.push(read());
    return sql`(${sql.join(parts, sql.raw(` ${separator} `))})`;
  }

  /**
   * AND binds closer than OR: a=1 OR b=2 AND c=3 becomes ((a=1) OR (b=2 AND c=3)). Twenty nested
   * brackets pass, the next one is refused.
   */
  private alternatives(depth: number): SQL {
    if (depth > maxDepth) throw badInput("The filter has too many brackets.");
    return this.series("OR", () => this.series("AND", () => this.term(depth)));
  }

  private term(depth: number): SQL {
    if (this.take("(")) {
      const inner = this.alternatives(depth + 1);
      this.expect(")");
      return inner;
    }
    if (!this.take("1")) return this.comparison();
    this.expect("=");
    this.expect("1");
    return sql`true`;
  }

  private comparison(): SQL {
    const field = this.next();
    const left = column(this.layer, field);
    const value = () => literal(this.next(), this.layer.fields.get(field));
    if (this.take("IN")) {
      this.expect("(");
      const values = this.series(",", value);
      this.expect(")");
      return sql`${left} in ${values}`;
    }
    // take consumes the sign that it finds. Raw SQL below can therefore hold only one of these
    // three.
    const operator = ["=", ">=", "<="].find((sign) => this.take(sign));
    if (!operator) throw badInput("The filter lacks a comparison.");
    return sql`${left} ${sql.raw(operator)} ${value()}`;
  }
}

/** Reads a page's filter into bound SQL: known fields, =, >=, <=, IN, AND, OR, brackets and 1=1. Refuses all else. */
export function readWhere(text: string, layer: Layer): SQL {
  if (text.length > maxLength || text.includes("\0")) throw badInput("The filter is too long or no text.");
  // The last alternative, \S, keeps stray characters as tokens, so that they are refused instead
  // of skipped. An empty filter gives no tokens and is refused too.
  return new WhereReader(text.match(/'(?:[^']|'')*'|>=|<=|[\w.-]+|\S/g) ?? [], layer).whole();
}
