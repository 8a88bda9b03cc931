/**
 * Turns a stored label set into the list of short names with texts that pages ask for. The names
 * stand in groups separated by white space, with numbered runs written out by this helper:
 * ("PSTS", 4) gives PSTS1 to PSTS4. The groups are then split and flattened, and each name is
 * looked up under its derived key.
 */
const numbered = (prefix: string, count: number) =>
  Array.from({ length: count }, (_, i) => `${prefix}${i + 1}`).join(" ");

/** The short names under which pages ask for texts. */
const names = {
  olderHeader: "lastLogin logout home help aboutUs contactUs version",
  pageConfiguration: `configureTitles project projectGroup forPage go Save Cancel more input header GEOMAP chart
    PEXP SHRPT title figureGraph alternateTitle uploadGraph show width height graphType defaultGraphType xAxis
    yAxis moreProperties procedureName procedureImode showMultiColor color set clear minimumValue maximizeValue
    showPointValue decimal roundOff none animation showGroupValue setValues`,
  titleCodes: `PHDR ${numbered("PINPUT", 7)} ${numbered("PSTS", 4)} ${numbered("PCHRT", 12)}`,
  tracker: `poiTrackerList firstName lastName socialMediaUserName previous next search reset customPOI
    commentSearch twitterLoginId showInactivePOITracker`,
  trackerResults: `back pleaseSelectTheLanguage english alternate bothLanguages sentimentScore scoreSummary
    commentDate commentText swicthLanguages refresh`,
};

/** "default_back" is lower case, which no button wants. */
const keyOf = (name: string) => (name === "back" ? "back_new" : `default_${name.toLowerCase()}`);

/** Each short name with its text in a label set. */
export const pageLabels = (labels: Record<string, unknown>) =>
  Object.values(names)
    .flatMap((group) => group.split(/\s+/))
    .map((label) => {
      // "Save" reads default_save. A missing text, or one that is not a string, gives null, and
      // the name stays in the list.
      const text = labels[keyOf(label)];
      return { label, aliasName: typeof text === "string" ? text : null };
    });
