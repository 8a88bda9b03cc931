import DOMPurify from "dompurify";
import classes from "./notices.module.css";

/** A mail as its reader will see it. In the frame its styles do not reach the page, and nothing runs. */
export const TemplatePreview = ({ id, title, markup }: { id: string; title: string; markup: string }) => (
  <iframe id={id} title={title} className={classes.preview} sandbox="" srcDoc={DOMPurify.sanitize(markup)} />
);
