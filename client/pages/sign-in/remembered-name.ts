import { local } from "../../common/stores";

export const remembersName = () => Boolean(local.get("chkStatusRememberMe"));

/** The login name that "remember me" stored. */
export const rememberedName = () => local.get("loginUserName") ?? "";

/** Stores the name for the next time, or forgets the one before. */
export function rememberName(name: string, remember = remembersName()) {
  local.set("loginUserName", remember ? name : "");
  local.set("chkStatusRememberMe", remember ? "on" : "");
  if (!remember) local.set("loginPassword", "");
}
