/**
 * Supplies the invented concerns with their content: what they are about, where they happened,
 * what was written and how they were settled. For each concern, invent draws a topic by the weight
 * for the site, then one of its texts, and for about 6 in 100 it puts a text from the junk list in
 * its place. The category and location names are turned into ids when the rows are written.
 */
interface Topic {
  /**
   * Must equal a category name of each client that has a site, since addSettledConcerns finds the
   * id by exact name and falls back to 0.
   */
  category: string;
  /** How often it comes up in an office, and in the plant. */
  weight: [office: number, plant: number];
  /**
   * Becomes the comment on the closing move and on the response. A junk concern gets a fixed
   * sentence instead.
   */
  outcome: string;
  /**
   * Place and wording are drawn together, so a text about the counter stays in the canteen. Places
   * have no weight of their own and count by how often they are listed: Workshop has 3 of the 7
   * safety texts. The list must not be empty, as a text is drawn from it.
   */
  texts: [location: string, text: string][];
}

/**
 * The weights are shares of their column's sum, not percentages. The office column adds up to 40,
 * so safety gets 9 of 40, or 22.5 percent; the plant's adds up to 39, where 16 makes about 41
 * percent. Changing one weight therefore shifts the share of the other topics too.
 */
export const topics: Topic[] = [
  {
    category: "Health and safety",
    weight: [9, 16],
    outcome: "Checked on site and repaired.",
    texts: [
      [
        "Workshop",
        "The guard of the band saw is loose. The machine should be repaired before the next shift.",
      ],
      [
        "Workshop",
        "Oil on the floor beside the press makes it slippery. A colleague nearly fell during the shift.",
      ],
      ["Workshop", "The noise of the new machine is too much, and the box of ear protection is empty."],
      [
        "Main building",
        "The lighting on the back stairs is broken, and it is dark when the first shift arrives.",
      ],
      ["Main building", "The ventilation on the second floor is broken. Several colleagues have headaches."],
      ["Car park", "Delivery vans drive too fast past the entrance. The lighting there is poor as well."],
      ["Canteen", "The floor at the counter is wet and slippery at lunch, without a warning sign."],
    ],
  },
  {
    category: "Bullying or harassment",
    weight: [7, 4],
    outcome: "We spoke with everybody involved and agreed on rules.",
    texts: [
      [
        "Main building",
        "A colleague is shouted at in nearly every team meeting, in front of the whole team.",
      ],
      ["Main building", "Remarks about my appearance go on although I asked for respect."],
      ["Online", "Jokes about a new colleague are passed around in the team chat."],
      ["Canteen", "The same group makes loud remarks about a trainee at lunch."],
      ["Outside work", "A colleague keeps sending me private messages late in the evening."],
    ],
  },
  {
    category: "Discrimination",
    weight: [3, 2],
    outcome: "The procedure was reviewed with human resources.",
    texts: [
      ["Main building", "Colleagues who work part time are never offered training."],
      ["Workshop", "The unpopular shift always goes to the same colleagues from abroad."],
      ["Online", "My accent is imitated in every video meeting."],
    ],
  },
  {
    category: "Theft or fraud",
    weight: [2, 3],
    outcome: "Investigated. The controls were tightened.",
    texts: [
      ["Workshop", "Tools go missing from the store after the late shift."],
      ["Main building", "Overtime is booked for hours in which nobody was in the office."],
      ["Car park", "Equipment was loaded into a private car at the side entrance."],
    ],
  },
  {
    category: "Something else",
    weight: [3, 2],
    outcome: "Passed on to the people in charge, who took care of it.",
    texts: [
      ["Main building", "The shift schedule changes at very short notice, which is hard for families."],
      ["Car park", "There is not enough parking when the late shift arrives."],
      ["Online", "The overtime form loses what was typed."],
    ],
  },
  {
    category: "Great teamwork",
    weight: [6, 4],
    outcome: "We passed the praise on to the team.",
    texts: [
      ["Workshop", "The whole team stayed to repair the machine, and the delivery left on time."],
      ["Main building", "Great support from the office team during the audit."],
      ["Online", "The support team answered every question patiently during the software change."],
    ],
  },
  {
    category: "Idea for improvement",
    weight: [6, 5],
    outcome: "Thank you. We are trying it out.",
    texts: [
      ["Main building", "A short safety training for every new colleague would help."],
      ["Canteen", "A warm lunch for the late shift would be welcome."],
      ["Workshop", "Labels on the shelves would save the team time when looking for tools."],
      ["Car park", "Covered parking for bicycles would get more colleagues out of their cars."],
      ["Online", "A shared schedule for meeting rooms would end the double bookings."],
    ],
  },
  {
    category: "Thank a colleague",
    weight: [4, 3],
    outcome: "We passed the thanks on.",
    texts: [
      ["Main building", "Thanks to the colleague at reception for the patient support in my first week."],
      ["Canteen", "Thanks to the kitchen team for the friendly service at lunch."],
      ["Outside work", "A colleague drove me home when my train was cancelled. Thanks!"],
    ],
  },
];

/**
 * Replaces the text alone: a junk concern keeps the category and location of the topic drawn for
 * it.
 */
export const junk = ["asdf", "Sent by mistake.", "Just trying this out.", "Hello?"];
