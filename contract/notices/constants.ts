/** In the order in which they are offered. */
export const contactMethods = [
  { methodId: 1, methodCode: "E-Mail", channel: "email" },
  { methodId: 2, methodCode: "SMS", channel: "sms" },
  { methodId: 3, methodCode: "IVR", channel: "voice" },
] as const;
export type ContactMethod = (typeof contactMethods)[number];

/** The most characters of a message, before it is encoded. */
export const maxMessageLength = 5000;
export const maxSubjectLength = 200;
export const maxEscalationSteps = 10;
