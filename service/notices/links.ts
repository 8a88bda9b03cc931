import { randomBytes } from "node:crypto";
import { and, eq, sql } from "drizzle-orm";
import type { FastifyInstance } from "fastify";
import { type Db, single } from "../core/database";
import { todayIn } from "../core/days";
import { RateLimited } from "../core/rate-limit";
import { limitSender } from "../core/sender";
import type { Service } from "../requests/endpoints";
import { client, project } from "../tables/clients";
import { linkClicks, trackedLink } from "../tables/notices";

const linksPath = "v4/";
/** Longer addresses do not fit the index; they are sent as they are. */
const maxUrlLength = 2000;
// Ends at blanks, quotes, invisible signs, and the punctuation of Japanese, which has no blanks: "AとB" may be two links.
const linkPattern =
  /https?:\/\/(?:(?!\p{Script=Hiragana}https?:)[^\s<>"“”„«»…\p{Cf}\u3000-\u303f\uff00-\uff0f])+/giu;

/** Where the first bracket closes that was opened before the link. */
function outerBracket(found: string) {
  let opened = 0;
  for (let at = 0; at < found.length; at++) {
    if ("([{".includes(found.charAt(at))) opened++;
    if (")]}".includes(found.charAt(at)) && --opened < 0) return at;
  }
  return found.length;
}

/**
 * Without what the sentence around a link adds: punctuation, emoji, and brackets that were opened before it. Japanese goes on
 * without a blank, as in "https://a.example/rulesをご覧ください", but so may the name of a folder or a file.
 */
function trimLink(found: string): string {
  const [link = found] =
    /^.*[\p{L}\p{N}/#$%&+=@_~)\]}-]\p{M}*/u.exec(found.slice(0, outerBracket(found))) ?? [];
  const [path = ""] = /^.*(?:\/|\.[a-z\d]+)/i.exec(link) ?? [];
  const words = link.slice(path.length - 1).search(/(?<=[a-z\d])\p{Script=Hiragana}|(?<=\/)を/iu);
  return words < 0 ? link : link.slice(0, path.length - 1 + words);
}

async function keyOf(tx: Db, projectId: number, url: string) {
  const stored = await tx
    .insert(trackedLink)
    .values({ key: randomBytes(6).toString("hex"), projectId, url })
    .onConflictDoUpdate({ target: [trackedLink.projectId, trackedLink.url], set: { lastSentAt: sql`now()` } })
    .returning({ key: trackedLink.key });
  return single(stored).key;
}

/**
 * Replaces each link in a text by one that counts clicks, but no link to the service itself: nobody may see when somebody
 * goes to report.
 */
export async function trackLinks(
  tx: Db,
  publicUrl: string,
  projectId: number,
  text: string,
): Promise<string> {
  const base = publicUrl + linksPath;
  const tracked = new Map<string, string>();
  // Sorted, so that two sends lock their links in the same order.
  for (const link of new Set(text.match(linkPattern)?.map(trimLink).sort())) {
    const url = URL.canParse(link) ? new URL(link).href : undefined;
    if (url && url.length <= maxUrlLength && !url.startsWith(publicUrl))
      tracked.set(link, base + (await keyOf(tx, projectId, url)));
  }
  return text.replace(linkPattern, (found) => {
    const link = trimLink(found);
    return (tracked.get(link) ?? link) + found.slice(link.length);
  });
}

// Android also calls itself Linux, and iOS "like Mac OS X".
const platforms = {
  Android: /android/i,
  iOS: /iphone|ipad/i,
  Windows: /windows/i,
  macOS: /mac os/i,
  Linux: /linux/i,
};
const platformOf = (userAgent = "") =>
  Object.entries(platforms).find(([, test]) => test.test(userAgent))?.[0] ?? "Other";
const referrerOf = (address = "") =>
  (URL.canParse(address) && new URL(address).hostname.slice(0, 100)) || "Direct";

export function serveLinks(app: FastifyInstance, service: Service) {
  const { db } = service;
  app.get<{ Params: { key: string } }>(`/${linksPath}:key`, async (request, reply) => {
    // Mail programs may take the punctuation after a link for a part of it.
    const key = /^\w*/.exec(request.params.key)?.[0] ?? "";
    const [link] = await db
      .select({ url: trackedLink.url, timeZone: project.timeZone })
      .from(trackedLink)
      .innerJoin(project, eq(project.id, trackedLink.projectId))
      .innerJoin(client, eq(client.id, project.clientId))
      // Anybody can found an organisation and send links: deactivating it is the operator's way to end them.
      .where(and(eq(trackedLink.key, key), eq(client.active, true)));
    if (!link) return reply.code(404).type("text/plain").send("This link does not exist.");
    const { "user-agent": userAgent, referer } = request.headers;
    const click = {
      key,
      day: todayIn(link.timeZone),
      platform: platformOf(userAgent),
      referrer: referrerOf(referer),
    };
    const count = async () =>
      db
        .insert(linkClicks)
        .values({ ...click, count: 1 })
        .onConflictDoUpdate({
          target: [linkClicks.key, linkClicks.day, linkClicks.platform, linkClicks.referrer],
          set: { count: sql`${linkClicks.count} + 1` },
        });
    // Mail scanners ask with HEAD. Beyond the sender's limit the link still leads on, uncounted.
    if (request.method === "GET")
      await limitSender(service, request, "reads", count).catch((error) => {
        if (!(error instanceof RateLimited)) throw error;
      });
    return reply.header("Cache-Control", "no-store").redirect(link.url);
  });
}
