/*
 * Holds the contact methods and the limits for notices.
 */
import { maxLength } from "../limits";

/** In the order in which they are offered. */
export const contactMethods = [
  { methodId: 1, methodCode: "E-Mail", channel: "email" },
  { methodId: 2, methodCode: "SMS", channel: "sms" },
  { methodId: 3, methodCode: "IVR", channel: "voice" },
] as const;
export type ContactMethod = (typeof contactMethods)[number];

/**
 * Follows the general message limit, so 5000 characters, counted before encoding.
 */
export const maxMessageLength = maxLength.message;
export const maxSubjectLength = 200;
export const maxEscalationSteps = 10;
