import type { Deployment } from "../../contract/deployment";
import { deployment } from "../common/deployment";
import { phone } from "../common/phone";

/** The name of one of the operator's legal texts; a link where its address is set. The form stays open behind it. */
export function LegalLink({ to, children }: { to: keyof Deployment["legal"]; children: string }) {
  const address = deployment.legal[to];
  if (!address) return children;
  return (
    <a
      href={address}
      target="_blank"
      rel="noreferrer"
      onClick={(event) => {
        if (phone().platform === "web") return;
        event.preventDefault();
        phone().openBrowser(address, () => {});
      }}
    >
      {children}
    </a>
  );
}
