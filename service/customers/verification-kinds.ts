export const verificationKinds = [
  "Address",
  "ADL",
  "Aircraft",
  "Boats",
  "CellPhoneFlag",
  "Deceased",
  "EmailAddress",
  "JudgmentsLiens",
  "LitigiousDebtor",
  "PAW",
  "Phone",
  "ProfessionalLicense",
  "Property",
  "RelativesAssociatesNeighbors",
  "ReversePhone",
  "ThirdPartyData",
] as const;
export type VerificationKind = (typeof verificationKinds)[number];

/** Pages name a kind like a table. The name is only ever a key into this map. */
export const kindByTableName = new Map(verificationKinds.map((kind) => [`Verifications.Tbtrn${kind}`, kind]));
