/*
 * Assigns the menus of one module to one user. The chosen module and user decide which two lists
 * are loaded: the module's menus and those that the user holds. The ticks follow the stored list
 * until the first change, and from then on they live in the state together with the list from
 * which the change started. Saving sends both, and success clears the whole choice.
 */
import { Button } from "@mantine/core";
import { useState } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { showError } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";
import { none } from "../../../parts/form/options";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { Loaded } from "../../../parts/loaded";
import { administration, menusChangeLater, saveOptions } from "../messages";
import classes from "../people.module.css";
import { Picker, useMenusOfModule, useModules } from "../pickers";
import { assignedMenus, idsOfList, MenuTree } from "./menu-tree";
import { UserPicker } from "./user-picker";

interface Changed {
  ticked: number[];
  /** The list from which the change started: it may have been loaded anew since. */
  before: number[];
}

/**
 * Also what Cancel, a successful save and a newly chosen module go back to. Module, user and ticks
 * share one state, so that no tick outlives the choice it was made for.
 */
const nothingChosen = { managerId: none, userId: none, changed: undefined as Changed | undefined };

/** The chosen module and user, the module's menus, and those of them that are ticked. */
function useUserMenus() {
  const [{ managerId, userId, changed }, setChosen] = useState(nothingChosen);
  // The user's menus are requested once both are known; the module's menus need the module alone.
  const isChosen = managerId !== none && userId !== none;
  const offered = useMenusOfModule(managerId);
  const held = useService(
    administration,
    "getCheckedMenusByUser",
    isChosen ? { managerId, userId } : undefined,
    asOperation("getClients"),
  );
  // While the user's data is missing, holderRoles is undefined, and the tree then treats the menus
  // as fit for anybody.
  const offer = { menus: offered.data?.menuRoles ?? [], holderRoles: held.data?.holderRoles };
  const stored = idsOfList(held.data?.menuList);
  // With 3 and 5 stored, ticking 7 gives ticked 3, 5, 7 and before 3, 5. A later reload that
  // brings other stored ids alters neither, so the user's work is not overwritten and the request
  // still tells what it was based on.
  const { ticked, before } = changed ?? { ticked: stored, before: stored };
  // Keeps `before` as it was at the first change; taking the stored list anew here would lose the
  // starting point.
  const change = (ids: number[]) => setChosen({ managerId, userId, changed: { ticked: ids, before } });
  const onSubmitByMenu = async () => {
    if (!isChosen) return showError("Please select module and user first.");
    // Both lists go through assignedMenus, so they have the same order and leave out the same
    // menus, and differ just where a tick does.
    const loaded = { assignedMenus: assignedMenus(offer, before) };
    const body = { assignedMenus: assignedMenus(offer, ticked), loaded, managerId, userId };
    const options = saveOptions("getClients", { 100: "Assign Roles Successfully" }, menusChangeLater());
    // Where save returns nothing, module, user and ticks stay for another try.
    if (await save(administration, "assignUserPermissions", body, options)) setChosen(nothingChosen);
  };
  return { managerId, userId, isChosen, setChosen, offered, held, offer, ticked, change, onSubmitByMenu };
}

export function ByMenu({ clientId }: { clientId: string }) {
  const modules = useModules(
    clientId === none ? undefined : { clientId, userId: requestContext().userId },
    "Get Managers",
  );
  // Assign is blocked while the lists of a complete choice are missing, since an unloaded list
  // looks like one without ticks. With an incomplete choice it stays enabled, so that pressing it
  // tells what to choose.
  const { managerId, userId, isChosen, setChosen, offered, held, offer, ticked, change, onSubmitByMenu } =
    useUserMenus();
  const tree = <MenuTree {...offer} ticked={ticked} startsExpanded onChange={change} />;
  return (
    <div className={classes.stack}>
      <Fields columns>
        {/* The user is chosen anew, so that an unticked tree is never taken for somebody's menus. */}
        <Picker
          {...modules}
          value={managerId}
          onChange={(value) => setChosen({ ...nothingChosen, managerId: value })}
        />
        <UserPicker
          clientId={clientId}
          value={userId}
          onChange={(value) => setChosen({ ...nothingChosen, managerId, userId: value })}
        />
      </Fields>
      <Loaded query={offered}>{() => (isChosen ? <Loaded query={held}>{() => tree}</Loaded> : tree)}</Loaded>
      <FormButtons>
        <Button variant="default" onClick={() => setChosen(nothingChosen)}>
          Cancel
        </Button>
        <Button disabled={isChosen && !(offered.data && held.data)} onClick={onSubmitByMenu}>
          Assign
        </Button>
      </FormButtons>
    </div>
  );
}
