import { NativeSelect } from "@mantine/core";
import { IconDownload } from "@tabler/icons-react";
import { useState } from "react";
import type { Envelope } from "../../../../contract/endpoint";
import { save } from "../../../common/request/save";
import { useService } from "../../../common/request/use-service";
import { confirm, confirmation, onShowMsgDialog } from "../../../common/screen/dialogs";
import { contextAsTexts } from "../../../common/signed-in/user";
import { AsyncButton } from "../../../parts/busy-button";
import { DialogFrame } from "../../../parts/dialog-frame";
import { downloadFile } from "../../../parts/download";
import { option } from "../../../parts/form/options";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { WorkbookField, workbookBody } from "../../../parts/import";
import { PlainButton } from "../../../parts/plain-button";
import { texts } from "./words";

const root = "restDtsUtilityWsUrl";
const template = () => new URL("../datafile/SubjectAction_Template.xls", location.href).href;

async function uploadFile(dtsId: string | number | undefined, file: File | undefined) {
  if (!file) return onShowMsgDialog("Please Upload a File.");
  if (!dtsId) return onShowMsgDialog("There is no import definition to read the file with.");
  if (!(await confirm(confirmation("Do you want to upload file? ", "uploadFile")))) return;
  const body = { dtsId: String(dtsId), ...contextAsTexts(), ...(await workbookBody(file)) };
  const outcome = ({ responseMessage }: Envelope) => responseMessage;
  await save(root, "importDataWithDts", body, { texts: { ...texts, 100: outcome } });
}

export function ImportDialog({ opened, onClose }: { opened: boolean; onClose(): void }) {
  const body = { fileType: "-1", ...contextAsTexts(), dtsCode: "IMPSUBJECTACTION" };
  const definitions = useService(root, "loadDTSList", body, { texts });
  const [chosenId, setChosenId] = useState<string>();
  const [file, setFile] = useState<File>();
  const dtsId = chosenId ?? definitions.data?.dtsList[0]?.id;
  return (
    <DialogFrame id="maximiseImportFileModal" title="Import Options" opened={opened} onClose={onClose}>
      <Fields>
        <div>
          <PlainButton leftSection={<IconDownload size={18} />} onClick={() => downloadFile(template())}>
            Download Template
          </PlainButton>
        </div>
        <NativeSelect
          id="selDtsId"
          label="Import definition"
          data={definitions.data?.dtsList.map(({ id, displayName }) => option(id, displayName))}
          value={dtsId}
          error={definitions.error}
          onChange={(event) => setChosenId(event.currentTarget.value)}
        />
        <WorkbookField id="fileInput" file={file} onChange={setFile} />
      </Fields>
      <FormButtons>
        <AsyncButton disabled={!dtsId && definitions.isLoading} onClick={() => uploadFile(dtsId, file)}>
          Upload
        </AsyncButton>
      </FormButtons>
    </DialogFrame>
  );
}
