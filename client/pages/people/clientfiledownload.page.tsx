/*
 * Lists a fixed set of files, each with a button that opens it from the client files folder. To
 * offer another file, add an entry to `files`; its `name` must be unique, as it is also the list
 * key.
 */
import { IconDownload, IconFileSpreadsheet } from "@tabler/icons-react";
import { clientFilesPath } from "../../../contract/member-rules";
import { session } from "../../common/stores";
import { openInnerPage } from "../../frame/inner-page";
import { openFile } from "../../parts/download";
import { IconButton } from "../../parts/icon-button";
import { ListPage, Panel } from "../../parts/list-page";
import classes from "./people.module.css";

const files = [
  {
    label: "Cash Report-Treasury",
    name: "CashReport-Treasury.xls",
    tooltip: "Download Cash Report Treasury.",
  },
  { label: "Tqlm", name: "Tqlm_F.xlsx", tooltip: "Download Tqlm." },
];

/**
 * The parts are joined without separators, so the root and the path must bring their own slashes.
 */
const open = (name: string) => openFile(`${session.get("rootUrl")}${clientFilesPath}${name}`);

openInnerPage(
  <ListPage title="Download Files">
    <Panel>
      <ul className={classes.files}>
        {files.map(({ label, name, tooltip }) => (
          <li key={name}>
            <IconFileSpreadsheet size={24} aria-hidden />
            <span>{label}</span>
            <IconButton icon={IconDownload} label={tooltip} onClick={() => open(name)} />
          </li>
        ))}
      </ul>
    </Panel>
  </ListPage>,
  "Download Files",
);
