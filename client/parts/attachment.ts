import { decode } from "../common/navigation/address";
import { session } from "../common/stores";

/** The service always ends a stored name in lower case. */
export const isPdf = (address: string) => address.endsWith("pdf");

/** The decoded last segment of a URL. */
export const lastSegment = (address: string) => decode(address.split("/").at(-1) ?? "");

/** What a document is called: stored names hold it between their first two "_". */
export function attachmentName(address: string): string {
  const segment = lastSegment(address);
  const name = segment.split("_")[1];
  return name === undefined ? segment : `${name}.pdf`;
}

/** Where a page finds an attachment. A bare name lies in the folder of the organisation's pictures. */
export function attachmentAddress(sent: string | null | undefined): string | undefined {
  if (!sent) return undefined;
  const isBareName = !/^[a-z][a-z0-9+.-]*:|^\//i.test(sent);
  const address = isBareName ? `${session.get("clientImageResourcePath") ?? ""}poi/${sent}` : sent;
  // Keep script URLs out of links.
  return /^(https?:|\/(?!\/))/i.test(address) ? address : undefined;
}
