import type { Page } from "@playwright/test";
import { serviceRoots, servicesPath } from "../contract/roots";
import type { Answer, Name, Root } from "../contract/subjects";
import type { Body } from "../service/testing/service";

/** Asks the service as the person who is signed in on this page, for what a journey is not about. */
export async function call<R extends Root, N extends Name<R>>(
  page: Page,
  root: R,
  name: N,
  body: Body<R, N>,
): Promise<Answer<R, N>> {
  const url = `/${servicesPath}${serviceRoots[root as keyof typeof serviceRoots]}${name}`;
  return page.evaluate(
    async ([url, body]) => {
      const headers = {
        "Content-Type": "application/json",
        Authorization: `Bearer ${localStorage.getItem("jwtToken")}`,
        Realm: String(localStorage.getItem("Realm")),
      };
      const answer = await fetch(url, { method: "POST", headers, body });
      return answer.json();
    },
    [url, JSON.stringify(body)] as const,
  );
}
