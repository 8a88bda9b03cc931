import type { Static } from "@sinclair/typebox";
import { IconBrandInstagram, IconBrandTwitter } from "@tabler/icons-react";
import type { ReactNode } from "react";
import type { trackedRow } from "../../../../contract/customers/tracker";
import { asOperation } from "../../../common/request/answer-texts";
import { loadNow } from "../../../common/request/load-now";
import { save } from "../../../common/request/save";
import { onShowMsgDialog } from "../../../common/screen/dialogs";
import { contextAsNumbers } from "../../../common/signed-in/user";
import type { Alias } from "../../../common/texts/use-aliases";
import { type Column, rowActions, StatusBadge } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { openPosts, sourceTypeOf } from "./hand-over";

type Tracked = Static<typeof trackedRow>;

const networkIcons = [
  { network: "twitter", label: "Twitter", icon: IconBrandTwitter },
  { network: "instagram", label: "Instagram", icon: IconBrandInstagram },
];

async function getSocialData({ poiId, fullName }: Tracked, network: string) {
  const [context, sourceType] = [contextAsNumbers(), sourceTypeOf(network)];
  const permission = await loadNow(
    "restConfigurationWsUrl",
    "checkSocialDataExtractionPermission",
    { ...context, poiId, sourceType },
    asOperation("getSocialData"),
  );
  if (!permission) return;
  if (!permission.isExtractionPermission)
    return onShowMsgDialog("You do not have permission to extract the tweets.");
  const extracted = await save(
    "restListenWsUrl",
    "insertTopicsBySourceType",
    { ...context, topics: poiId, sourceType },
    { reload: false, ...asOperation("extractSocialData") },
  );
  if (extracted) openPosts(network, { poiId, poiName: fullName });
}

function twitterNames({ socialMediaType, socialMediaRefId }: Tracked) {
  const networks = socialMediaType.split(",");
  return socialMediaRefId
    .split(",")
    .filter((_, i) => networks[i]?.toLowerCase() === "twitter")
    .join(", ");
}

export const trackerColumns = (alias: Alias, tools: ReactNode): Column<Tracked>[] => [
  {
    header: alias("firstName", "First Name"),
    value: (row) => row.firstName,
    cell: (row) => (
      <>
        {row.firstName} {row.active === "N" && <StatusBadge tone="neutral">Inactive</StatusBadge>}
      </>
    ),
  },
  { header: alias("lastName", "Last Name"), value: (row) => row.lastName },
  { header: alias("socialMediaUserName", "Social Media Name"), value: twitterNames, minWidth: 180 },
  rowActions<Tracked>({
    header: tools,
    moreCount: 3,
    more: (row) =>
      networkIcons
        .filter(({ network }) => row.socialMediaType.includes(network))
        .map(({ network, ...look }) => (
          <IconButton
            key={network}
            {...look}
            subject={row.fullName}
            onClick={() => getSocialData(row, network)}
          />
        )),
  }),
];
