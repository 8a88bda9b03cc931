/*
 * Pins which fault comes first for a set of values, because the order of the faults is the order
 * of telling them.
 */
import { expect, test } from "vitest";
import { blank, faultsOf, type Values } from "./creation-rules";

/**
 * Names are filled for both modes, so the first fault can only come from the number, the lists or
 * the type.
 */
const named = {
  ...blank,
  existing: "A",
  clientcode: "A",
  clientname: "A",
  projectcode: "B",
  projectname: "B",
};
const placed = { timeZoneId: "UTC", language: "1", country: "1" };

// "11" is one digit too short, while "112" passes and leads on to the registration type. The last
// row shows that the edit mode asks for no country, language or type.
test.each<[Partial<Values>, string | undefined]>([
  [{}, "Enter emergency contact number."],
  [{ emergencyContactNumber: "11" }, "Please enter a valid contact number"],
  [{ emergencyContactNumber: "12345678", mode: "editrecord" }, "Select time zone."],
  [{ emergencyContactNumber: "112", ...placed }, "Please select a Registration Type"],
  [{ emergencyContactNumber: "12345678", timeZoneId: "UTC", mode: "editrecord" }, undefined],
])("the first fault of %o", (values, fault) => {
  expect(Object.values(faultsOf({ ...named, ...values }))[0]).toBe(fault);
});
