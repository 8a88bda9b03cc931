import { NativeSelect } from "@mantine/core";
import { useState } from "react";
import { openPage } from "../../common/page";
import { signedInUser } from "../../common/user";
import { Product } from "../../frame/product";
import "./plain-page.css";

/** The versions to choose from, and what is known of them. */
const releases = [
  {
    name: "4.4 Release",
    id: "div1",
    features: ["Members attach a picture to a concern.", "Managers close several concerns at once."],
    postedOn: "04 April 2014",
  },
  {
    name: "4.12 Release",
    id: "div2",
    features: ["The inbox finds concerns by any word.", "Answers can be translated."],
    postedOn: "12 April 2014",
  },
  {
    name: "3.15 Release",
    id: "div3",
    features: ["Managers ask back, and the member is told.", "Concerns can be raised anonymously."],
    postedOn: "15 March 2014",
  },
  { name: "3.12 Release" },
  { name: "2 Release" },
  { name: "2.12 Release" },
  { name: "1.12 Release" },
];

function MessageBoard() {
  const [chosen, setChosen] = useState("");
  return (
    <>
      <header className="plain-bar">
        <Product />
      </header>
      <main className="plain-page">
        <h1>Message Board</h1>
        <NativeSelect
          id="releaseselector"
          aria-label="Version"
          value={chosen}
          onChange={(event) => setChosen(event.currentTarget.value)}
          data={[
            { value: "", label: "Select Version" },
            ...releases.map(({ name, id }) => ({ value: id ?? name, label: name })),
          ]}
        />
        {releases.map(({ name, id, features, postedOn }) =>
          id ? (
            <section key={id} id={id} hidden={id !== chosen}>
              <h2>{name}</h2>
              <ul>
                {features.map((feature) => (
                  <li key={feature}>{feature}</li>
                ))}
              </ul>
              <p>Posted on {postedOn}</p>
            </section>
          ) : null,
        )}
      </main>
    </>
  );
}

if (signedInUser()) openPage(<MessageBoard />, "Quorvane® - Create Project Client");
else location.replace("../index");
