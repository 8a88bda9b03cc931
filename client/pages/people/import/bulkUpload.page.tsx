/*
 * Shows the history of background uploads in a grid and starts new ones from a dialog. The history
 * query drives everything: while one of its uploads is still running, a timer asks for it again,
 * so the figures move without a click from the user. The button only flips a flag, and that flag
 * opens the dialog holding BackgroundImport, which gets the same close function as the dialog
 * itself.
 */
import { Button } from "@mantine/core";
import { IconFileImport } from "@tabler/icons-react";
import { useEffect, useState } from "react";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { openInnerPage } from "../../../frame/inner-page";
import { Permitted } from "../../../frame/permitted";
import { DialogFrame } from "../../../parts/dialog-frame";
import { DataGrid, labelledGridTexts } from "../../../parts/grid";
import { ListPage, Panel } from "../../../parts/list-page";
import { administration } from "../messages";
import { BackgroundImport } from "./import-forms";

const title = "Bulk Upload Detail";

function Uploads() {
  const history = useService(
    administration,
    "bulkUploadDetailsInfo",
    {},
    asOperation("bulkUploadDetailsInfo"),
  );
  const [isImporting, setImporting] = useState(false);
  const close = () => setImporting(false);
  // False while a request is loading and undefined before there is data, so no timer is set in
  // either state. A single running upload among many is enough to make it true.
  const isRunning = !history.isLoading && history.data?.bulkUploadDetails.some((upload) => upload.isRunning);
  useEffect(() => {
    // One timeout per answer instead of an interval: the next request is asked for 2000 ms after
    // an answer, so slow answers cannot pile up.
    const timer = isRunning ? setTimeout(history.reload, 2000) : undefined;
    // Clears the pending reload when the state changes or the page is left. With no timer set,
    // clearTimeout(undefined) does nothing.
    return () => clearTimeout(timer);
  }, [isRunning, history.reload]);
  const importFile = (
    <Button leftSection={<IconFileImport size={18} />} onClick={() => setImporting(true)}>
      Import File
    </Button>
  );
  return (
    <ListPage title={title} actions={importFile}>
      <Panel>
        <DataGrid
          label={title}
          query={history}
          rows={(answer) => answer.bulkUploadDetails}
          numbered
          search
          pageSizes
          texts={{ ...labelledGridTexts(), number: "Sr.No" }}
          columns={[
            { header: "File Name", minWidth: 180, value: (row) => row.fileName },
            { header: "Total Process Time", value: (row) => row.totalProcessTime },
            { header: "Total Records Inserted", value: (row) => row.totalRecInserted },
            { header: "Total Records Imported", value: (row) => row.totalRecImported },
            { header: "Total Exceptions", value: (row) => row.totalExceptions },
          ]}
        />
        <DialogFrame id="import-users" title="Import" persistent opened={isImporting} onClose={close}>
          <BackgroundImport onClose={close} />
        </DialogFrame>
      </Panel>
    </ListPage>
  );
}

openInnerPage(
  <Permitted>
    <Uploads />
  </Permitted>,
  title,
);
