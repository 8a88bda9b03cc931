import markdown from "../../../docs/manual.md?raw";
import { manualMarkup } from "../../frame/help/manual-markup";
import { screenshotSize } from "../../frame/help/screenshot-lists";
import classes from "./pdf-help-guide.module.css";

const ownPictures = import.meta.glob<string>("../../../docs/manual/*.png", {
  eager: true,
  import: "default",
});

/** The manual has a few pictures of its own, and takes the others from the Self Help Guide. */
function pictureAttributes(path: string) {
  const address = ownPictures[`../../../docs/${path}`] ?? path.replace("client/public/", "");
  return `src="${address}" width="${screenshotSize.width}" height="${screenshotSize.height}" loading="lazy"`;
}

/** The page has a heading of its own. */
const withoutTitle = markdown.replace(/^# .*/, "");

const ManualText = () => (
  <article
    id="user-guide-text"
    className={classes.text}
    // biome-ignore lint/security/noDangerouslySetInnerHtml: the text is part of the build.
    dangerouslySetInnerHTML={{ __html: manualMarkup(withoutTitle, pictureAttributes) }}
  />
);

export default ManualText;
