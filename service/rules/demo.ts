/*
 * Fills the demo with its rules, analytics models, model assignments and chat terms. addDemo
 * awaits each step in turn, and the assignments come after the models they refer to.
 */
import type { Db } from "../core/database";
import { analyticsModel, modelAssignment } from "../tables/rules";
import { addTerms, type Term } from "./chat-import";
import { addDemoRules, headOffice } from "./demo-rules";

const models = [
  [91, "Churn forecast", "Python", "churn_forecast.py", "Estimates who will leave within 90 days."],
  [92, "Load shapes", "R", "load_shapes.R", "Groups energy customers by their daily load."],
  [93, "Late payments", "Perl", "late_payments.pl", "Scores the risk that a bill is paid late."],
] as const;

/**
 * Everything after the name is a synonym, and there may be none, as with "Meter".
 */
const terms: [category: string, kind: Term["kind"], name: string, ...synonyms: string[]][] = [
  ["Billing", "Subject", "Bill", "invoice", "statement"],
  ["Billing", "Subject", "Late fee", "penalty", "surcharge"],
  ["Billing", "Action", "Pay", "settle", "transfer"],
  ["Billing", "Action", "Dispute", "contest", "question"],
  ["Contract", "Subject", "Plan", "tariff", "subscription"],
  ["Contract", "Action", "Cancel", "terminate", "quit", "end"],
  ["Contract", "Action", "Renew", "extend"],
  ["Outages", "Subject", "Power cut", "blackout", "no power"],
  ["Outages", "Subject", "Meter"],
  ["Outages", "Action", "Report", "notify", "tell"],
];

export async function addDemo(db: Db) {
  await addDemoRules(db);
  // Creation dates are spread out by id, 11 days apart: model 91 is 99 days old, 92 is 88 and 93
  // is 77.
  await db.insert(analyticsModel).values(
    models.map(([id, name, language, fileName, description]) => ({
      id,
      name,
      language,
      fileName,
      description,
      clientId: headOffice.clientId,
      moduleId: 1,
      accountId: 105,
      createdAt: new Date(Date.now() - (100 - id) * 11 * 24 * 3600_000),
    })),
  );
  // The later projectId replaces the one from headOffice, so model 92 goes to project 22. Model 93
  // stays unassigned.
  await db.insert(modelAssignment).values([
    { ...headOffice, modelId: 91 },
    { ...headOffice, projectId: 22, modelId: 92 },
  ]);
  await addTerms(
    db,
    headOffice,
    terms.map(([category, kind, name, ...synonyms]) => ({ category, kind, name, synonyms })),
  );
}
