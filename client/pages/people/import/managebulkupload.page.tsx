import { Anchor } from "@mantine/core";
import { openInnerPage } from "../../../frame/inner-page";
import { ListPage, Panel } from "../../../parts/list-page";

// The earlier form of `bulkUpload`, which older menus still name.
openInnerPage(
  <ListPage title="Manage bulk upload">
    <Panel>
      Uploads and their history are on the page{" "}
      <Anchor href="bulkUpload" underline="always">
        Bulk Upload Detail
      </Anchor>
      .
    </Panel>
  </ListPage>,
  "Manage bulk upload",
);
