import { local } from "../common/stores";

/** The name that the form opens with, where somebody once asked to be remembered. */
export const rememberedName = () =>
  local.get("chkStatusRememberMe") ? (local.get("loginUserName") ?? "") : "";

/** Keeps the name for the next time, or forgets what was kept. */
export function rememberName(name: string, remember = Boolean(local.get("chkStatusRememberMe"))) {
  local.set("loginUserName", remember ? name : "");
  local.set("chkStatusRememberMe", remember ? "on" : "");
  if (!remember) local.set("loginPassword", "");
}
