/*
 * Lets an administrator pick a client and then assign permissions either by role or by menu. The
 * client and the chosen way live in one state object, so a change of client resets both in a
 * single update. The users of that client are loaded once here and handed to both forms, which are
 * mounted together and shown in turn.
 */
import { Radio } from "@mantine/core";
import { useState } from "react";
import { asOperation } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { openInnerPage } from "../../frame/inner-page";
import { none, toOptions } from "../../parts/form/options";
import { Fields } from "../../parts/form/record-form";
import { ListPage, Panel } from "../../parts/list-page";
import { QueryError } from "../../parts/not-loaded";
import { ByMenu } from "./by-menu";
import { ByRole } from "./by-role";
import { administration } from "./messages";
import classes from "./people.module.css";
import { Picker, useClients } from "./pickers";

function ManageUserPermission() {
  const clients = useClients("Get loadClients");
  // Choosing another client always returns to "Role", while switching the radio keeps the client.
  const [{ clientId, by }, setChosen] = useState({ clientId: none, by: "Role" });
  // Until a client is chosen there is no request body, so no users are asked for under a
  // placeholder id.
  const query = useService(
    administration,
    "loadUsers",
    clientId === none ? undefined : { clientId: Number(clientId) },
    asOperation("loadUsers"),
  );
  const options = toOptions(query.data?.users, (user) => [user.userId, user.userName]);
  // The unused form is hidden and not removed, so what was entered survives switching between role
  // and menu. The key on each form remounts it for another client, which drops selections made for
  // the earlier one. The load error is drawn here for ByRole, while ByMenu receives the query
  // itself.
  return (
    <ListPage title="Manage User Permission">
      <Panel>
        <div className={classes.stack}>
          <Fields columns>
            <Picker
              {...clients}
              value={clientId}
              onChange={(value) => setChosen({ clientId: value, by: "Role" })}
            />
            <Radio.Group label="Assign" value={by} onChange={(value) => setChosen({ clientId, by: value })}>
              <div className={classes.boxes}>
                <Radio value="Role" label="By Role" />
                <Radio value="Menu" label="By Menu" />
              </div>
            </Radio.Group>
          </Fields>
          <div hidden={by !== "Role"}>
            <QueryError of={query} />
            <ByRole key={clientId} clientId={clientId} users={options} />
          </div>
          <div hidden={by === "Role"}>
            <ByMenu key={clientId} clientId={clientId} users={{ query, options }} />
          </div>
        </div>
      </Panel>
    </ListPage>
  );
}

openInnerPage(<ManageUserPermission />, "Manage User Permission");
