/*
 * Checks the form rules of a person through faultsOf, comparing the names of the faulty fields and
 * not their texts. Rows of the table change a sound set of values, and a second test covers what
 * an edited record may keep.
 */
import { expect, test } from "vitest";
import { blankPerson, faultsOf, type PersonValues } from "./person-rules";

const sound: PersonValues = {
  ...blankPerson,
  firstName: "Anne Marie",
  lastName: "Ωμέγα",
  email: "a.b+c@d-e.example",
  grade: "1",
  loginTypeId: "1",
  classId: "7",
  reportTo: ["4"],
};

// The names are compared as an array, so a row must list them in the order in which the rules
// declare the fields, not in the order of the change.
test.each<[Partial<PersonValues>, faults: string[]]>([
  [{}, []],
  [{ firstName: " Åsa", lastName: "Иванова" }, []],
  [{ firstName: " Anna-Lena ", lastName: "van der Berg" }, []],
  [{ firstName: "美咲", lastName: "O'Brien" }, []],
  [{ cellPhone: "+49 170 1234567", email: " a+b@c.technology " }, []],
  [{ reportTo: [], grade: "3", loginTypeId: "3" }, []],
  [{ firstName: "", lastName: "12", cellPhone: "12" }, ["firstName", "lastName", "cellPhone"]],
  [{ loginTypeId: "2", classId: "0" }, ["classId", "loginTypeId"]],
  [{ reportTo: [], email: "a b@c.example" }, ["reportTo", "email"]],
])("%o has the faults %o", (change, faults) => {
  const values = { ...sound, ...change };
  // Runs a row as a new person and as an edit of the sound one, since the faults must be the same.
  for (const loaded of [undefined, sound]) expect(Object.keys(faultsOf(values, loaded))).toEqual(faults);
});

test("the edit form lets pass what it did not change: an odd number, and what nobody was asked for", () => {
  const imported = { ...sound, cellPhone: "ext. 12", gender: "", classId: "0", reportTo: [] };
  expect(faultsOf(imported, imported)).toEqual({});
  const manager = { ...imported, grade: "3", loginTypeId: "3" };
  expect(faultsOf(manager, manager)).toEqual({});
  // Somebody loaded as type "3" needed no superior; on becoming type "1" one has to be chosen.
  expect(Object.keys(faultsOf(imported, manager))).toEqual(["reportTo"]);
});
