/*
 * Looks up the captions of the document anew at each call, so layOutCase gets the wording that
 * holds when a document is made. Positive and Negative are named like the values of a concern's
 * categoryType, because the layout uses that value as the key: "Negative" prints words.Negative.
 */
import { text } from "../../../common/texts/labels";

/** The texts of a case's document, in the language of the session. */
export const caseWords = () => ({
  reporter: text("inbox_reporter", "Speaker"),
  categoryType: text("inbox_category_type", "CATEGORY TYPE"),
  Positive: text("default_positive", "Positive"),
  Negative: text("default_negative", "Negative"),
  category: text("inbox_category", "Category"),
  date: text("inbox_date", "DATE"),
  location: text("inbox_location", "Location"),
  project: text("default_ClientRealName", "Company Name"),
  escalated: text("inbox_escalated", "Escalated"),
  attachment: text("inbox_imagevideo", "IMAGE/PDF"),
  none: text("default_none", "None"),
  description: text("inbox_description", "DESCRIPTION"),
  conversation: text("inbox_teacher_lblmoreinfo", "MORE INFO"),
  at: text("timeLableat", "at"),
  action: text("inbox_action", "Action"),
  comments: text("inbox_additionalcomments", "Additional Comments"),
  by: text("inbox_by", "BY"),
  pictureMissing: text("inbox_picture_missing", "This picture could not be loaded."),
});

/**
 * Derived from the function, so a caption added there is known to the layout without a second
 * list.
 */
export type CaseWords = ReturnType<typeof caseWords>;
