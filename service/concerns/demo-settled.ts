import type { Story } from "./demo";

/** Concerns that were closed or turned out to be none, and those of the sister organisation. */
export const settledStories: Story[] = [
  {
    by: "reporter",
    daysOld: 19.2,
    about: ["Health and safety", "Workshop"],
    text: "We have no gloves in size S. I work with size L and cannot hold the small parts safely.",
    talk: [
      [
        "teamlead",
        5,
        "They are ordered and should be here on Wednesday. Please do not do the small parts until then.",
      ],
    ],
    done: [
      ["closeConversation2", "teamlead", 76, "Gloves in all sizes are in the cabinet, with a monthly check."],
    ],
  },
  {
    by: "reporter2",
    daysOld: 20.6,
    about: ["Bullying or harassment", "Main building"],
    text: 'Somebody puts notes on my desk that say "go home". The last one was there this morning.',
    talk: [
      [
        "manager",
        1,
        "I am very sorry. Please keep the notes and touch them as little as you can. May I come by today?",
      ],
      ["reporter", 2, "Yes, after three, but not at my desk please."],
    ],
    done: [
      [
        "Investigation started",
        "manager",
        6,
        "Thank you for keeping the notes. We are checking who was on the floor on those mornings.",
      ],
      [
        "closeConversation2",
        "manager",
        190,
        "The notes came from somebody who no longer works here. Please tell us at once if anything like it happens again.",
      ],
    ],
  },
  {
    by: "pavel",
    daysOld: 22.5,
    about: ["Health and safety", "Car park"],
    text: "Trucks reverse past the bus stop without a spotter.",
    done: [
      [
        "closeConversation2",
        "manager",
        51,
        "The waiting area is fenced off, and reversing needs a spotter again.",
      ],
    ],
  },
  {
    by: "aisha",
    daysOld: 24.1,
    isOpen: true,
    about: ["Great teamwork", "Workshop"],
    text: "The whole night shift helped when the pump failed. Nobody was asked to, they simply came.",
    done: [
      [
        "closeConversation3",
        "manager",
        25,
        "Thank you for telling us. We thanked the whole shift at the monthly meeting.",
      ],
    ],
  },
  {
    by: "greta",
    daysOld: 26.8,
    about: ["Discrimination", "Main building"],
    text: "In my interview for the team lead position I was asked whether I plan to have children.",
    talk: [
      [
        "manager",
        10,
        "That question must not be asked. Would you be willing to repeat the interview with other people?",
      ],
      ["reporter", 31, "Yes, I would."],
    ],
    done: [
      ["Passed on to HR", "manager", 33, "The interview will be repeated with other people."],
      [
        "closeConversation2",
        "manager",
        260,
        "You had your second interview, and everybody who leads interviews has been trained again.",
      ],
    ],
  },
  {
    by: "samuel",
    daysOld: 29.3,
    about: ["Theft or fraud", "Canteen"],
    text: "The tip jar in the canteen is emptied by someone who does not work there.",
    done: [
      [
        "closeConversation3",
        "manager",
        70,
        "We asked. It is the cleaning firm's lead, who shares the money among the staff, and they all know. Thank you for looking out for them.",
      ],
    ],
  },
  {
    by: "stakeholder",
    daysOld: 31.9,
    isOpen: true,
    about: ["Idea for improvement", "Online"],
    text: "Please send the agenda of the partner meeting two days ahead, so that we can bring the right people.",
    done: [["closeConversation2", "manager", 40, "The agenda now goes out on Mondays."]],
  },
  {
    by: "lena",
    daysOld: 34.7,
    about: ["Something else", "Main building"],
    text: "Im dritten Stock ist die Heizung seit Tagen aus, wir sitzen in Jacken am Schreibtisch.",
    done: [["closeConversation2", "teamlead", 28, "Ventil getauscht, die Heizung läuft wieder."]],
  },
  {
    by: "reporter",
    daysOld: 38.5,
    isOpen: true,
    about: ["Thank a colleague", "Main building"],
    text: "Jonas took my late shift so that I could be at my daughter's school play.",
    done: [["closeConversation3", "manager", 22, "We told Jonas. He was very pleased."]],
  },
  {
    by: "reporter2",
    daysOld: 5.6,
    about: ["Something else", "Online"],
    text: "test test 123",
    junkBy: "teamlead",
  },
  {
    by: "pavel",
    daysOld: 11.4,
    about: ["Something else", "Outside work"],
    text: "Selling two tickets for Saturday's match, row 12, call me in the evening!",
    junkBy: "manager",
  },
  { by: "samuel", daysOld: 27.2, about: ["Something else", "Canteen"], text: "asdfgh", junkBy: "manager" },
  {
    by: "reporter.k",
    daysOld: 0.8,
    about: ["Bullying or harassment", "Main building"],
    text: "Since I joined the union my shifts are changed the evening before, and only mine.",
  },
  {
    by: "noor",
    daysOld: 3.1,
    isOpen: true,
    about: ["Health and safety", "Workshop"],
    text: "De nooduitgang bij de verfcabine staat vol met dozen. Ik heb het al twee keer gemeld bij de balie.",
    talk: [["manager.k", 4, "Dank je. De dozen worden vandaag weggehaald. Is de deur zelf goed te openen?"]],
  },
  {
    by: "reporter.k",
    daysOld: 9.9,
    about: ["Theft or fraud", "Workshop"],
    text: "Fuel cards are used at weekends, when no vehicle is booked.",
    done: [["Investigation started", "manager.k", 15, "We have asked for the statements of all fuel cards."]],
  },
  {
    by: "noor",
    daysOld: 21.3,
    about: ["Discrimination", "Online"],
    text: 'The job advert for the depot asks for "young men". I thought that was over.',
    done: [["closeConversation2", "manager.k", 5, "The advert was taken down and rewritten."]],
  },
];
