/*
 * Holds the help texts that are shown as documents: an overview for speakers, one for respondents,
 * and the FAQ. variantOf turns a client into the few words that differ between organisations, and
 * the documents put these into shared sentences. Both overviews begin with the same opening and
 * differ in the order of the roles.
 */
import type { ReactNode } from "react";
import { defaultClientName } from "../../../contract/built-in-clients";
import classes from "./help.module.css";

/**
 * The parts of the texts that depend on the client. The exported documents take these fields as
 * their props.
 */
export interface Variant {
  organisation: string;
  /** Named among the subjects of feedback, where the organisation has any. */
  tickers?: string;
}

/**
 * The order counts: the client code is tested first and wins over the name. Of these cases only
 * the default client has tickers; any client without a case of its own appears under its name as
 * it stands.
 */
export function variantOf({ clientCode, clientName }: { clientCode: string; clientName: string }): Variant {
  if (clientCode === "Kestrin Services Ltd") return { organisation: "Kestrin" };
  if (clientName === defaultClientName) return { organisation: "Norvale", tickers: "NVL.A and NVL.B" };
  return { organisation: clientName };
}

/**
 * The tickers bring their own comma and space. With "X and Y" it reads "feedback on the shares X
 * and Y, publications and dividends"; without tickers it reads "feedback on publications and
 * dividends", with no gap.
 */
const introduction = ({ organisation, tickers }: Variant) =>
  `The Quorvane shareholder edition is a web application in which shareholders speak directly to the management of ${organisation}. Send your feedback on ${tickers ? `the shares ${tickers}, ` : ""}publications and dividends, or simply your appreciation, and receive the latest updates in return. Where the form offers it, you may stay anonymous if you wish.`;

/**
 * The heading is used twice, as the visible title and as the name that screen readers give to the
 * box.
 */
const Document = ({ heading, children }: { heading: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard has to reach the box to scroll it.
  <article className={classes.document} tabIndex={0} aria-label={heading}>
    <h3>{heading}</h3>
    {children}
  </article>
);

/**
 * The text of an item is also its React key, so no two items of a list may be the same.
 */
const Bullets = ({ items }: { items: string[] }) => (
  <ul>
    {items.map((item) => (
      <li key={item}>{item}</li>
    ))}
  </ul>
);

/**
 * The keys are shown in bold as the beginning of each sentence, and they are the names that
 * `order` accepts. Renaming one changes the text on the page and must be followed in both
 * overviews.
 */
const roles = {
  Speakers: (organisation: string) => `are the shareholders of ${organisation}.`,
  Respondents: (organisation: string) => `are users from the leadership team of ${organisation}.`,
};

/**
 * `order` is taken out, and the remaining props form the variant for the introduction. The
 * readers' own role comes first in each overview.
 */
const Opening = ({ order, ...variant }: Variant & { order: (keyof typeof roles)[] }) => (
  <>
    <h4>Introduction</h4>
    <p>{introduction(variant)}</p>
    <h4>User Roles</h4>
    <p>There are two roles in every conversation:</p>
    <ul>
      {order.map((role) => (
        <li key={role}>
          <b>{role}</b> {roles[role](variant.organisation)}
        </li>
      ))}
    </ul>
  </>
);

/**
 * The bullets name tabs of the menu as plain text, not taken from the menu itself, so a renamed
 * tab has to be changed here too.
 */
export const SpeakerOverview = (variant: Variant) => (
  <Document heading="Quorvane">
    <Opening {...variant} order={["Speakers", "Respondents"]} />
    <h4>Speaker(Shareholders)</h4>
    <p>
      Speakers sign up on the shareholder page of {variant.organisation}. Their credentials are sent to the
      e-mail address that they registered. Once signed in, they find these tabs in the menu:
    </p>
    <Bullets items={["Report Feedback", "Message"]} />
  </Document>
);

/**
 * The tabs, statuses and actions are written out here as well, and nothing ties them to the
 * screens that they describe.
 */
export const RespondentOverview = (variant: Variant) => (
  <Document heading="Quorvane Shareholder">
    <Opening {...variant} order={["Respondents", "Speakers"]} />
    <h4>Respondent (Leadership Team)</h4>
    <p>
      Only the administrator can create respondents. They read the speakers' feedback and act on it, with
      these tabs of the menu:
    </p>
    <Bullets items={["Dashboard", "Inbox"]} />
    <p>As a respondent you can:</p>
    <Bullets
      items={[
        "See the reported feedback by location in the charts of the dashboard.",
        "Watch the feedback as it arrives, and act on it from the inbox.",
        "Move feedback between the statuses New, Pending, Junk and Closed; to and from Junk, several items at once.",
        "Record what you did with the Action drop-down, and send comments to the speaker.",
        "Close an incident, or mark feedback as junk.",
      ]}
    />
  </Document>
);

/**
 * A function, because some answers name the organisation. Each entry is a question, its answer
 * and, where needed, a list to go below it. The first answer is the introduction of the overviews,
 * so a change there shows in both places.
 */
const questions = (variant: Variant): [question: string, answer: string, bullets?: string[]][] => [
  ["What is the shareholder edition, and how does it help shareholders?", introduction(variant)],
  [
    "What may I report?",
    `Whatever you would like the management of ${variant.organisation} to know: a remark on a publication, a question about dividends, an idea, or thanks for something done well.`,
  ],
  [
    "What happens to a report that is not true?",
    "Every report is investigated without bias, so nothing is taken as proven just because it was reported. Please keep to the truth, and say so where you are not sure.",
  ],
  [
    "Can I report anonymously?",
    'Yes, by ticking the "Report Anonymously" box when you report. Where a form has no such box, as on Report Feedback, the respondents see your name.',
  ],
  [
    "Does it work on all operating systems and browsers?",
    "Yes. It works in every current browser, on computers, tablets and phones. There is also an Android app.",
  ],
  [
    "How many roles are there?",
    "Three: the speaker, who reports feedback; the respondent, who belongs to the leadership team and answers it; and the administrator, who sets up users and lists.",
  ],
  [
    "How do I begin?",
    `Register as a shareholder on the shareholder site of ${variant.organisation}. Then sign in, choose Report Feedback and write what you have to say.`,
  ],
  ["Do I need any other software?", "No. Your browser is all you need."],
  [
    "Which kinds of document can I upload?",
    "You can add one file to each report or answer:",
    ["Images: JPEG, JPG or PNG", "Documents: PDF"],
  ],
];

/**
 * The numbers come from the position in the list, so an entry put in the middle renumbers those
 * after it. The question itself is the React key and has to be unique.
 */
export const FaqDocument = (variant: Variant) => (
  <Document heading="FAQ">
    {questions(variant).map(([question, answer, bullets], i) => (
      <section key={question}>
        <h4>{`${i + 1}. ${question}`}</h4>
        <p>{answer}</p>
        {bullets && <Bullets items={bullets} />}
      </section>
    ))}
  </Document>
);
