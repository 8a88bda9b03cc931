import type { Deployment } from "../../contract/deployment";
import { deployment } from "../common/deployment";

/** The name of one of the operator's legal texts; a link where its address is set. The form stays open behind it. */
export function LegalLink({ to, children }: { to: keyof Deployment["legal"]; children: string }) {
  const address = deployment.legal[to];
  if (!address) return children;
  return (
    <a href={address} target="_blank" rel="noreferrer">
      {children}
    </a>
  );
}
