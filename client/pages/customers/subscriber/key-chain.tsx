/*
 * Lists a customer's social media accounts in a grid and opens an account's page in a new window
 * when its link is pressed.
 */
import { Anchor } from "@mantine/core";
import { IconBrandTwitter } from "@tabler/icons-react";
import { DataGrid } from "../../../parts/grid";
import classes from "../customers.module.css";
import { noRecords } from "../page-parts";

interface Account {
  socialMediaType: string;
  membershipURL: string | null;
}

/**
 * With noopener and noreferrer the opened page gets no handle on this window and is not told the
 * address it was opened from.
 */
const windowOptions =
  "height=500,status=yes,scrollbars=yes,toolbar=no,menubar=no,titlebar=no,location=no,resizable=no,fullscreen=no,noopener,noreferrer";

/** The address comes from outside: anything but http(s) could run as this page's script. */
function showProfile(address: string | null) {
  // The scheme must stand at the very start, in upper or lower case. Null, an empty text or a
  // relative address opens nothing, and the user gets no message.
  if (address && /^https?:\/\//i.test(address)) window.open(address, "_blank", windowOptions);
}

export const KeyChain = ({ accounts }: { accounts: Account[] }) => (
  <DataGrid
    id="idKeyChainContentBody"
    label="ID key-chain"
    rows={accounts}
    pageSize={false}
    sortable={false}
    texts={noRecords}
    columns={[
      { header: "Site", value: (row) => row.socialMediaType },
      {
        header: "URL",
        stays: true,
        cell: ({ socialMediaType, membershipURL }) => (
          <Anchor component="button" className={classes.link} onClick={() => showProfile(membershipURL)}>
            View Profile
            {socialMediaType === "twitter" && <IconBrandTwitter size={16} aria-hidden />}
          </Anchor>
        ),
      },
    ]}
  />
);
