import { pageName } from "../../../common/navigation/address";
import { session } from "../../../common/stores";
import { listedOptions } from "../../../parts/form/options";

export const networks = listedOptions({ twitter: "TWITTER", instagram: "INSTAGRAM" });

export const sourceTypeOf = (network: string) =>
  `POI_${network.toUpperCase()}` as "POI_TWITTER" | "POI_INSTAGRAM";

/** Opens the posts of a person, or those that hold a text. */
export function openPosts(
  socialMediaType: string,
  { poiId, poiName = "", commentText = "" }: { poiId?: number; poiName?: string; commentText?: string },
) {
  if (poiId !== undefined) session.set("poiId", poiId);
  const keys = {
    poiName,
    socialMediaType,
    commentText,
    fromPage: "poiTracker",
    sessionFromPageName: pageName(),
  };
  for (const [key, value] of Object.entries(keys)) session.set(key, value);
  location.assign("socialMediaData");
}

/** What `openPosts` left, if anything. */
export function handedOver() {
  const [network, poiId] = [session.get("socialMediaType"), session.get("poiId")];
  const commentText = session.get("commentText") ?? "";
  if (!network || (!commentText && !poiId)) return undefined;
  return {
    heading: `${network.toUpperCase()} data for ${session.get("poiName") ?? ""}${commentText}`,
    id: commentText ? -1 : Number(poiId),
    sourceType: sourceTypeOf(network),
    commentText,
  };
}
export type Subject = NonNullable<ReturnType<typeof handedOver>>;
