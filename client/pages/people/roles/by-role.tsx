/*
 * Gives a role to users or takes it from them by moving people between two lists. The moves are
 * collected by useRoleMoves for the chosen role and sent in one request by saveMoves. Choosing a
 * role, cancelling and a finished save all pass through chooseRole, which forgets the moves, so
 * that those made for one role are never sent for another.
 */
import { Button } from "@mantine/core";
import { useState } from "react";
import type { Envelope } from "../../../../contract/endpoint";
import { asOperation } from "../../../common/request/answer-texts";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirmation, showError } from "../../../common/screen/dialogs";
import { requestContext } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import { none, toOptions } from "../../../parts/form/options";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { Note } from "../../../parts/note";
import { administration, menusChangeLater, saveOptions } from "../messages";
import classes from "../people.module.css";
import { Picker } from "../pickers";
import { noRole, TwoLists } from "./role-lists";
import { type RoleMoves, type Side, useRoleMoves } from "./role-moves";

/** Moving all includes people whom only somebody else may change, such as oneself. */
const changedText = (answer: Envelope & { keptUsers?: number }) =>
  `Roles Updated Successfully${answer.keptUsers ? ", except for your own record and the operator's" : ""}`;

/**
 * Sends the single moves as two lists of ids joined by "~", and a move of everybody as `others`.
 * The single ones are then the exceptions to it.
 */
function saveMoves(roleId: string, { moves, holders }: RoleMoves, onDone: () => void) {
  // `single` maps a user's id to where that user was moved; this picks the ids whose target is the
  // given side.
  const idsOf = (side: Side) => [...moves.single].flatMap(([id, to]) => (to.side === side ? [id] : []));
  // How many people lose the role. If all 10 holders are moved to "current" and 2 are put back to
  // "assigned", 10 - 2 = 8 lose it. Without such a move of all, those moved singly to "current"
  // are counted.
  const losing = moves.all === "current" ? holders - idsOf("assigned").length : idsOf("current").length;
  const body = {
    assignedUsers: idsOf("assigned").join("~"),
    currentUsers: idsOf("current").join("~"),
    others: moves.all,
    roleId: Number(roleId),
    userId: requestContext().userId,
  };
  // The question appears for one person, or for several but fewer than all holders: 8 of 10 asks,
  // 10 of 10 does not. Both 100 and 203 end the work and clear the moves; after another code, or
  // without an answer, they stay for a new try.
  return save(administration, "assignRolestoCurrentUsers", body, {
    ...saveOptions("getClients", { 100: changedText, 203: "You con't move all user" }, menusChangeLater()),
    // Nobody can take a role from all who have it, so that needs no question.
    ask:
      losing === 1 || (losing > 1 && losing < holders)
        ? confirmation(`Take this role from ${losing} ${losing === 1 ? "user" : "users"}?`)
        : undefined,
    onSettled: (answer) => [100, 203].includes(answer?.responseCode ?? 0) && onDone(),
  });
}

export function ByRole({ clientId }: { clientId: string }) {
  const { userId } = requestContext();
  const roles = useService(
    administration,
    "getRoles",
    clientId === none ? undefined : { clientId, userId },
    asOperation("Get Roles"),
  );
  // Besides the moves, the role is the key of the two lists, so choosing another one also starts
  // their own state afresh.
  const [roleId, setRoleId] = useState(none);
  const moved = useRoleMoves(clientId, roleId);
  // Changes role and moves together; setting the role alone would leave the old moves waiting to
  // be sent under the new role.
  const chooseRole = (value: string) => {
    setRoleId(value);
    moved.forget();
  };
  const onSubmitByRole = () => {
    if (roleId === none) return showError(noRole);
    const { all, single } = moved.moves;
    // A move of everybody leaves `single` empty, so both have to be checked before saying that
    // nobody was moved.
    if (!all && single.size === 0)
      return showError(
        text("people_nobodyMoved", "Nobody was moved. Select a user and press “>” or “<” first."),
      );
    // The callback goes back to no role, which also empties the lists for the next assignment.
    return saveMoves(roleId, moved, () => chooseRole(none));
  };
  return (
    <div className={classes.stack}>
      <Fields columns>
        <Picker
          label="Select Role"
          placeholder="Select Role"
          query={roles}
          options={toOptions(roles.data?.menuRoles, (role) => [role.roleId, role.roleName])}
          value={roleId}
          onChange={chooseRole}
        />
      </Fields>
      {roleId !== none && (
        <Note>
          {text(
            "people_roleNeedsType",
            "A role does not change anybody’s user type, and its pages open only for those whose type fits. You set the user type here:",
          )}{" "}
          <a href="poi">{text("menu_user_setup", "User Setup")}</a>
        </Note>
      )}
      <TwoLists key={roleId} of={moved} hasRole={roleId !== none} />
      <FormButtons>
        <Button variant="default" onClick={() => chooseRole(none)}>
          Cancel
        </Button>
        <Button disabled={moved.isWaiting} onClick={onSubmitByRole}>
          Assign
        </Button>
      </FormButtons>
    </div>
  );
}
