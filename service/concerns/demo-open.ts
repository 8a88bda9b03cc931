import type { Story } from "./demo";

/** Concerns that nobody has worked on yet, or that are being worked on. */
export const openStories: Story[] = [
  {
    by: "reporter",
    daysOld: 0.2,
    about: ["Health and safety", "Workshop"],
    text: "The guard on the second press has been off since Monday. We were told to keep going because the order is late. Somebody will lose a finger.",
  },
  {
    by: "greta",
    daysOld: 0.4,
    about: ["Bullying or harassment", "Main building"],
    text: 'My supervisor calls me "the slow one" in front of the others, every single morning. I have started to come late so that I miss the meeting. I don\'t want him to know that I wrote this.',
  },
  {
    by: "pavel",
    daysOld: 0.6,
    about: ["Theft or fraud", "Workshop"],
    text: "Copper offcuts leave the plant in a private van on Friday evenings, after the gate has been signed off. I have seen it three times now.",
  },
  {
    by: "reporter2",
    daysOld: 1.1,
    isOpen: true,
    about: ["Idea for improvement", "Canteen"],
    text: "Could the canteen open at 11:30 instead of 12:00? The early shift eats in the car because the break is over by then.",
  },
  {
    by: "aisha",
    daysOld: 1.3,
    about: ["Discrimination", "Main building"],
    text: 'I asked for the prayer room at lunch and was told that it is "for visitors only". Two colleagues who asked after me got the key.',
    talk: [
      ["manager", 5, "Thank you for telling us. Do you remember who gave you that answer, and on which day?"],
    ],
  },
  {
    by: "lena",
    daysOld: 1.7,
    about: ["Health and safety", "Car park"],
    text: "Auf dem hinteren Parkplatz sind seit zwei Wochen alle Lampen aus. Nach der Spätschicht traue ich mich dort nicht mehr allein zum Auto.",
  },
  {
    by: "samuel",
    daysOld: 2.2,
    about: ["Bullying or harassment", "Online"],
    text: "There is a chat group of the night shift in which photos of a new colleague are passed around and made fun of. She is not in the group and does not know.",
  },
  {
    by: "stakeholder",
    daysOld: 2.4,
    isOpen: true,
    about: ["Great teamwork", "Main building"],
    text: "The reception team found my lost folder within ten minutes and walked it over to the meeting. Please pass on my thanks.",
  },
  {
    by: "reporter",
    daysOld: 2.9,
    about: ["Bullying or harassment", "Canteen"],
    text: "Two people from packing have taken my seat card down four times and laughed about it. It sounds small, but I dread every lunch break.",
    talk: [
      [
        "teamlead",
        3,
        "I am sorry that this happens to you. Does anybody else know about it, and is there a time when it is worst?",
      ],
      [
        "reporter",
        20,
        "Mostly on Tuesdays and Thursdays, when our shifts overlap. The woman at the till has seen it.",
      ],
      [
        "teamlead",
        44,
        "That helps. I will be in the canteen on both days this week. Would you like to talk in person as well? You decide.",
      ],
    ],
  },
  {
    by: "pavel",
    daysOld: 3.3,
    about: ["Health and safety", "Workshop"],
    text: "The eye wash station at the pickling bath is dry. The tag says that it was checked last week.",
  },
  {
    by: "greta",
    daysOld: 3.8,
    isOpen: true,
    about: ["Something else", "Main building"],
    text: "The lift to the fourth floor stops between floors about once a day. A colleague in a wheelchair was stuck for twenty minutes yesterday.",
    talk: [
      ["teamlead", 2, "The lift is out of use until it is repaired. Did she get any help while she waited?"],
    ],
  },
  {
    by: "aisha",
    daysOld: 4.5,
    isOpen: true,
    about: ["Thank a colleague", "Workshop"],
    text: "Samuel stayed two hours longer to show me the new crane controls. I would not have passed the test without him.",
  },
  {
    by: "samuel",
    daysOld: 5.1,
    about: ["Discrimination", "Outside work"],
    text: 'En la cena del equipo, el jefe de turno dijo que "los del sur" no deberían llevar una cuadrilla. Nadie dijo nada. Desde entonces no me asignan como responsable.',
  },
  {
    by: "reporter",
    daysOld: 6.4,
    isOpen: true,
    about: ["Theft or fraud", "Main building"],
    text: "The hours on my last two pay slips do not match what I clocked. Four other people in the team have the same difference, always two hours a week.",
    talk: [
      [
        "manager",
        6,
        "We take this seriously. Can you send us one of the pay slips? You may cover everything but the hours.",
      ],
      ["reporter", 27, "I can bring them on Monday. The others are willing to show theirs too."],
    ],
    done: [
      [
        "Passed on to HR",
        "manager",
        30,
        "Payroll is checking the hours of the whole team since January. You will hear from us when they have finished.",
      ],
    ],
  },
  {
    by: "lena",
    daysOld: 7.2,
    about: ["Bullying or harassment", "Workshop"],
    text: "The foreman throws tools on the bench when he is angry. Last week a spanner hit the wall beside a trainee.",
    talk: [
      ["manager", 4, "Is the trainee safe now? Please tell us which team this is, if you feel able to."],
      ["reporter", 9, "Assembly, early shift. The trainee has called in sick since."],
    ],
    done: [
      [
        "Investigation started",
        "manager",
        26,
        "The foreman is on leave until we have spoken with everybody. The works council is with us in this.",
      ],
    ],
  },
  {
    by: "pavel",
    daysOld: 8.6,
    about: ["Health and safety", "Outside work"],
    text: "Drivers are asked to write down rest breaks that they did not take. I drove eleven hours on the 3rd.",
    done: [["Investigation started", "manager", 20, "We have asked for the driving times of all vehicles."]],
  },
  {
    by: "reporter2",
    daysOld: 9.5,
    about: ["Discrimination", "Main building"],
    text: 'Part-timers are left out of every training. I asked twice and was told to "think about it when you are back properly".',
    talk: [
      ["teamlead", 22, "Which training would you have liked to attend?"],
      ["reporter", 30, "The quality audit course in March and the one next month."],
    ],
    done: [
      [
        "Discussed with the team",
        "teamlead",
        50,
        "A place is reserved for you next month, and from now on part-timers are invited to every training.",
      ],
    ],
  },
  {
    by: "aisha",
    daysOld: 10.8,
    about: ["Bullying or harassment", "Online"],
    text: "I get messages from a colleague late at night although I asked him to stop. He says that I am imagining things. I have kept them all.",
    talk: [
      [
        "manager",
        1.5,
        "You did the right thing. Do you feel safe at work today? If not, call me at any time and we will change your shift at once.",
      ],
      ["reporter", 3, "I would like another shift until this is over, please."],
      ["manager", 4, "Done: from tomorrow you are on the early shift. He is not told why."],
    ],
    done: [
      [
        "Talked to the reporter",
        "manager",
        24,
        "Thank you for meeting us. We have opened the formal complaint as we agreed.",
      ],
    ],
  },
  {
    by: "samuel",
    daysOld: 12.3,
    isOpen: true,
    about: ["Idea for improvement", "Workshop"],
    text: "If the pallets for line 4 came in from the north gate we would save the forklift crossing, where we had two near misses this year.",
    done: [
      [
        "Discussed with the team",
        "manager",
        46,
        "Logistics is trying it for two weeks. Thank you for the idea.",
      ],
    ],
  },
  {
    by: "greta",
    daysOld: 13.1,
    about: ["Theft or fraud", "Online"],
    text: "An invoice from a firm that nobody here knows was approved within a minute. The address is a private flat.",
    done: [
      [
        "Passed on to HR",
        "manager",
        8,
        "The payment has been stopped, and internal audit has the documents.",
      ],
    ],
  },
  {
    by: "reporter",
    daysOld: 15.7,
    about: ["Health and safety", "Canteen"],
    text: "There is mould behind the drinks fridge. You can smell it when the door is open.",
    talk: [
      ["teamlead", 7, "Thank you. Could you add a photo if you pass by again?"],
      [
        "reporter",
        24,
        "The fridge has been moved back to the wall, but you can still see it on the left side.",
      ],
    ],
    done: [["Investigation started", "teamlead", 48, "A firm comes on Thursday to look at the wall."]],
  },
  {
    by: "lena",
    daysOld: 17.4,
    isOpen: true,
    about: ["Something else", "Car park"],
    text: "The two spaces for pregnant colleagues are used by the managers' pool cars, every day.",
    done: [["Discussed with the team", "manager", 29, "The pool cars move to level 2."]],
  },
];
