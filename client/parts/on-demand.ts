import { type ComponentType, lazy } from "react";
import { whileBusy } from "../common/screen/busy";

/**
 * A component whose code is loaded when it is first shown, such as the form in a dialog. Put no `Suspense` around it:
 * React then holds the whole change back until the code is there, so the dialog opens complete and with its focus.
 */
export const onDemand = <Props>(load: () => Promise<ComponentType<Props>>) =>
  lazy(async () => ({ default: await whileBusy(load) }));
