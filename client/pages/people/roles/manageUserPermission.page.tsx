/*
 * Lets a client's permissions be assigned in two ways, by role or by menu. The page holds just the
 * client and the chosen way, and hands the client to both parts, which load and save for
 * themselves.
 */
import { Radio } from "@mantine/core";
import { useState } from "react";
import { openInnerPage } from "../../../frame/inner-page";
import { Fields } from "../../../parts/form/record-form";
import { ListPage, Panel } from "../../../parts/list-page";
import classes from "../people.module.css";
import { onlyClient, Picker, useClients } from "../pickers";
import { ByMenu } from "./by-menu";
import { ByRole } from "./by-role";

function ManageUserPermission() {
  const clients = useClients("Get loadClients");
  // Client and way change together: picking a client goes back to "Role", while switching the way
  // keeps `picked` as it is, even undefined, so that the default client still applies.
  const [{ picked, by }, setChosen] = useState<{ picked?: string; by: string }>({ by: "Role" });
  const clientId = picked ?? onlyClient(clients);
  // Both parts stay mounted and one is hidden, so switching to and fro keeps unsaved choices. The
  // client is their key, so another client discards them.
  return (
    <ListPage title="Manage User Permission">
      <Panel>
        <div className={classes.stack}>
          <Fields columns>
            <Picker
              {...clients}
              value={clientId}
              onChange={(value) => setChosen({ picked: value, by: "Role" })}
            />
            <Radio.Group label="Assign" value={by} onChange={(value) => setChosen({ picked, by: value })}>
              <div className={classes.boxes}>
                <Radio value="Role" label="By Role" />
                <Radio value="Menu" label="By Menu" />
              </div>
            </Radio.Group>
          </Fields>
          <div hidden={by !== "Role"}>
            <ByRole key={clientId} clientId={clientId} />
          </div>
          <div hidden={by === "Role"}>
            <ByMenu key={clientId} clientId={clientId} />
          </div>
        </div>
      </Panel>
    </ListPage>
  );
}

openInnerPage(<ManageUserPermission />, "Manage User Permission");
