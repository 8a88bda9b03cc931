/*
 * Answers for the social networks from memory, with posts worked out afresh on each request and
 * stored nowhere. A handle leads to a person's place in networkPeople, and that place and the
 * network seed a generator which picks texts, languages and times. The same question therefore
 * gets the same texts, while the dates move along with today. Since the place counts, a name put
 * in the middle of the list changes the posts and ids of the people after it.
 */
import { daysAgo } from "../../core/days";
import { seededRandom, times } from "../../core/seeded-random";
import type { NetworkPost, SocialNetwork } from "../social-network";
import { plain } from "./tools";

const english = [
  "Great service at the Ashford store today, friendly and helpful people.",
  "Third outage this month. Terrible, and nobody answers the phone.",
  "My bill is wrong again. Really disappointed with the support line.",
  "Love the new app, paying the bill is so easy now.",
  "The technician came at nine and left before ten.",
  "Thanks for the quick refund, that was a nice surprise!",
  "Waited forty minutes in the queue. Awful way to treat a customer.",
  "Switched to the fixed plan and I am happy with it so far.",
  "Signal is not good in the north of town, calls keep failing.",
  "Does anybody know when the café by the harbor opens?",
  "Excellent support this morning, problem solved in five minutes.",
  "Prices up again & the service is worse. Angry does not cover it.",
  "The smart meter is a clever thing, we save a little every week.",
  "Moving house next month, the contract comes along.",
  "Missed appointment, no apology. Poor show.",
  "Best coverage I have had on the coast. Would recommend.",
  "Storm last night, power back by six. Grateful to the crews.",
  "Confused by the new bill layout, but the chat was helpful.",
  "Reading the meter on Friday.",
  "Cancelled the extra line without any trouble. Good.",
];
const spanish = [
  "Excelente atención en la tienda, gracias a todo el equipo.",
  "Otra vez un error en la factura. Qué decepción.",
  "Me encanta la nueva aplicación, todo muy rápido.",
  "El servicio es lento y cada mes más caro.",
  "Mañana viene el técnico a cambiar el contador.",
  "Hubo un problema, pero la respuesta fue muy amable.",
  "La peor semana: tres días sin cobertura, horrible.",
  "Muy buena oferta, la recomiendo.",
];

/** The people whom the network knows. */
export const networkPeople = [
  "Abigail Stern",
  "Alonso Reyes",
  "Bianca Toller",
  "Carl Whitby",
  "Celia Marchetti",
  "Dev Anand Rao",
  "Edith Crane",
  "Emil Sandberg",
  "Fiona Garrick",
  "Gustavo Peña",
  "Hana Sorley",
  "Ian Threlkeld",
  "Jade Okonkwo",
  "Karl Winslade",
  "Lola Benavides",
  "Milo Hargrave",
  "Nina Voskuijlen",
  "Oscar Pell",
  "Paloma Ruiz",
  "Quentin Ashby",
  "Rosa Lindell",
  "Stefan Marek",
  "Tessa Holloway",
  "Umar Siddal",
  "Vera Castell",
  "Wanda Pruitt",
  "Xavier Dunn",
  "Yara Solano",
  "Zeno Falk",
].map((name) => ({ name, handle: name.split(" ").map(plain).join("_") }));

/**
 * An unknown handle gives an empty list, not an error. The case of the handle does not matter,
 * because the known ones are all in lower case.
 */
function postsOf(network: string, handle: string): NetworkPost[] {
  const n = networkPeople.findIndex((known) => known.handle === handle.toLowerCase());
  if (n < 0) return [];
  // Twitter gets the odd seeds and the other networks the even ones: the person at place 3 has 7
  // on Twitter and 6 elsewhere. Two networks other than Twitter thus show the same texts for one
  // person, under different ids.
  const random = seededRandom(2 * n + Number(network === "twitter"));
  // The first person has a long Twitter history. Its 26 posts take 6 Spanish texts and all 20
  // English ones, so a larger number needs more texts, or posts come out empty.
  const count = n === 0 && network === "twitter" ? 26 : random.int(3, 9);
  // Copies, because each pick is cut out of its list to keep a text from appearing twice. Cutting
  // from the shared lists would leave less for the next request.
  const unused = { en: [...english], es: [...spanish] };
  return times(count, (i) => {
    const language = i % 4 === 2 ? "es" : "en";
    const [text = ""] = unused[language].splice(random.int(0, unused[language].length - 1), 1);
    // Each post has its own window of three days: post 0 is 1 to 3 days old, post 1 is 4 to 6. So
    // the list runs from the newest to the oldest.
    const postedAt = daysAgo(1 + 3 * i + random.int(0, 2));
    postedAt.setUTCHours(random.int(7, 21), random.int(0, 59), 0, 0);
    return { id: `${network}-${n}-${i}`, postedAt, text, language };
  });
}

/** Stands in for the social networks: a few invented accounts with fixed posts. */
export const standInNetwork: SocialNetwork = { postsOf: async (network, handle) => postsOf(network, handle) };
