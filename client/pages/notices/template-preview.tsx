import DOMPurify from "dompurify";
import classes from "./notices.module.css";

/** A mail as its reader will see it. The frame keeps its styles from the page, and runs nothing. */
export const TemplatePreview = ({ id, title, markup }: { id: string; title: string; markup: string }) => (
  <iframe id={id} title={title} className={classes.preview} sandbox="" srcDoc={DOMPurify.sanitize(markup)} />
);
