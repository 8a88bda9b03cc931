import { session } from "../common/stores";

/** Told by the address alone, and by small letters: that is how the service ends it. */
export const isPdf = (address: string) => address.endsWith("pdf");

/** The last piece of an address, as people read it. */
export function lastSegment(address: string): string {
  const segment = address.split("/").at(-1) ?? "";
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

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
  // An address may come from anywhere: one that is a script must not reach a link.
  return /^(https?:|\/(?!\/))/i.test(address) ? address : undefined;
}
