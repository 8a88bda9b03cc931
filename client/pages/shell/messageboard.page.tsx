/*
 * Lets a signed-in person choose a release and read its features and date. A single state value
 * holds the choice. Every release with features has its section in the page from the start, and
 * all are hidden but the one whose id equals that value.
 */
import { NativeSelect } from "@mantine/core";
import { useState } from "react";
import { leaveForSignIn } from "../../common/navigation/linked-page";
import { openPage } from "../../common/screen/page";
import { signedInUser } from "../../common/signed-in/user";
import { type LabelKey, text } from "../../common/texts/labels";
import { Product } from "../../frame/product";
import "./plain-page.css";

/**
 * In the order of the parameters of text, so that a label can be spread straight into the call.
 */
type Label = [key: LabelKey, english: string];
/**
 * A release with only a number can be chosen but has no section. One with features needs an id, to
 * be shown at all, and postedOn, or its date reads "Invalid Date".
 */
interface Release {
  number: string;
  id?: string;
  features?: Label[];
  postedOn?: string;
}

/** The versions to choose from, and what is known of them. */
const releases: Release[] = [
  {
    number: "4.4",
    id: "div1",
    features: [
      ["board_attachPicture", "Members attach a picture to a concern."],
      ["board_closeSeveral", "Managers close several concerns at once."],
    ],
    postedOn: "2014-04-04",
  },
  {
    number: "4.12",
    id: "div2",
    features: [
      ["board_search", "The inbox finds concerns by any word."],
      ["board_translate", "Answers can be translated."],
    ],
    postedOn: "2014-04-12",
  },
  {
    number: "3.15",
    id: "div3",
    features: [
      ["board_askBack", "Managers ask back, and the member is told."],
      ["board_anonymous", "Concerns can be raised anonymously."],
    ],
    postedOn: "2014-03-15",
  },
  { number: "3.12" },
  { number: "2" },
  { number: "2.12" },
  { number: "1.12" },
];

const nameOf = ({ number }: Release) => `${number} ${text("board_release", "Release")}`;

function dateOf({ postedOn = "" }: Release): string {
  const { lang } = document.documentElement;
  // A date without a time is read as midnight UTC. Formatted in a zone west of Greenwich,
  // "2014-04-04" would become 3 April, so the zone is fixed to UTC.
  const style = { day: "2-digit", month: "long", year: "numeric", timeZone: "UTC" } as const;
  // Plain "en" would put the month first, as in American English. With en-GB the date reads "04
  // April 2014".
  return new Date(postedOn).toLocaleDateString(lang === "en" ? "en-GB" : lang, style);
}

function MessageBoard() {
  // The empty string belongs to the "Select Version" entry and matches no section. Neither does a
  // value such as "3.12 Release", which stands in for a missing id.
  const [chosen, setChosen] = useState("");
  return (
    <>
      <header className="plain-bar">
        <Product />
      </header>
      <main className="plain-page">
        <h1>{text("board_title", "Message Board")}</h1>
        <NativeSelect
          id="releaseselector"
          aria-label={text("default_version", "Version")}
          value={chosen}
          onChange={(event) => setChosen(event.currentTarget.value)}
          data={[
            { value: "", label: text("board_select", "Select Version") },
            ...releases.map((release) => ({
              value: release.id ?? `${release.number} Release`,
              label: nameOf(release),
            })),
          ]}
        />
        {releases.map(
          (release) =>
            release.features && (
              <section key={release.id} id={release.id} hidden={release.id !== chosen}>
                <h2>{nameOf(release)}</h2>
                <ul>
                  {release.features.map((feature) => (
                    <li key={feature[0]}>{text(...feature)}</li>
                  ))}
                </ul>
                <p>
                  {text("board_postedOn", "Posted on")} {dateOf(release)}
                </p>
              </section>
            ),
        )}
      </main>
    </>
  );
}

// The check comes before anything is drawn, so a visitor who is not signed in does not see the
// board.
if (signedInUser())
  openPage(<MessageBoard />, `Quorvane® - ${text("board_pageTitle", "Create Project Client")}`);
else leaveForSignIn();
