/*
 * Reads one cookie from a request's header and adds one Set-Cookie header to a reply.
 */
import type { FastifyReply, FastifyRequest } from "fastify";
import type { Config } from "./config";

export function readCookie(request: FastifyRequest, name: string): string | undefined {
  const cookies = request.headers.cookie?.split(/;\s*/) ?? [];
  // The = after the name stops a longer name with the same beginning from matching. An empty value
  // gives undefined, like a missing cookie.
  return cookies.find((cookie) => cookie.startsWith(`${name}=`))?.slice(name.length + 1) || undefined;
}

/** Sets a session cookie unless `seconds` is given. An empty value deletes the cookie. */
export function setCookie(
  reply: FastifyReply,
  { publicUrl }: Config,
  name: string,
  value: string,
  seconds = value ? undefined : 0,
) {
  const secure = publicUrl.startsWith("https:") ? "; Secure" : "";
  const end = seconds === undefined ? "" : `; Max-Age=${seconds}`;
  reply.header("Set-Cookie", `${name}=${value}; Path=/; HttpOnly; SameSite=Strict${end}${secure}`);
}
