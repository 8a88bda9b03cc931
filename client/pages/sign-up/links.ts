import { defaultClientName } from "../../../contract/built-in-clients";
import { decode } from "../../common/navigation/address";

function firstParameter(query: string) {
  const [name = "", ...rest] = (query.replace(/^\?/, "").split("&")[0] ?? "").split("=");
  return { name, rest };
}

export interface WizardLink {
  registerType: "E" | "S" | "I" | "C";
  /** Empty where the visitor founds an organisation. */
  vclientCode: string;
  /** The company whose manager shared the link. */
  projectId?: number;
}

/** The first parameter is the type of a new organisation or, under any name of its own, a client code. */
export function readWizardLink(query: string): WizardLink {
  const { name, rest } = firstParameter(query);
  const value = rest.join("=");
  const projectId = Number(new URLSearchParams(query).get("company")) || undefined;
  if (name !== "RegType")
    return { registerType: "E", vclientCode: name === "verify" ? "" : decode(value), projectId };
  return { registerType: value === "S" || value === "I" || value === "C" ? value : "E", vclientCode: "" };
}

export function readStakeholderLink(query: string): string {
  const [value] = firstParameter(query).rest;
  return value === undefined ? defaultClientName : decode(value);
}
