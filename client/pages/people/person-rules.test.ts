import { expect, test } from "vitest";
import { blankPerson, firstFault, type PersonValues } from "./person-rules";

const types = ["Employee", "Team Lead", "Manager"].map((label, i) => ({ value: String(i + 1), label }));
const lists = { grades: types, loginTypes: types };
const sound: PersonValues = {
  ...blankPerson,
  ...{ firstName: "Anne Marie", lastName: "Ωμέγα", email: "a.b+c@d-e.example" },
  ...{ grade: "1", loginTypeId: "1", classId: "7", reportTo: ["4"] },
};

test.each<[Partial<PersonValues>, adding: string | undefined, editing: string | undefined]>([
  [{}, undefined, undefined],
  [{ firstName: " Åsa", lastName: "Иванова" }, undefined, undefined],
  [{ firstName: " Anna-Lena ", lastName: "van der Berg" }, undefined, undefined],
  [{ firstName: "美咲", lastName: "O'Brien" }, undefined, undefined],
  [{ lastName: "12" }, "lastName", "lastName"],
  [{ cellPhone: "+49 170 1234567" }, undefined, undefined],
  [{ cellPhone: "12" }, "cellPhone", "cellPhone"],
  [{ firstName: "", loginTypeId: "2" }, "firstName", "loginTypeId"],
  [{ dob: "1990-01-31" }, "dob", "dob"],
  [{ dob: "01/31/2999", classId: "0" }, "dob", "dob"],
  [{ classId: "0", reportTo: [] }, "classId", "classId"],
  [{ reportTo: [], email: "" }, "reportTo", "reportTo"],
  [{ reportTo: [], grade: "3", loginTypeId: "3" }, undefined, undefined],
  [{ email: " a+b@c.technology " }, undefined, undefined],
  [{ email: "a b@c.example" }, "email", "email"],
])("%o stops adding at %s and editing at %s", (change, adding, editing) => {
  const values = { ...sound, ...change };
  const fields = [undefined, sound].map((loaded) => Object.keys(firstFault(values, lists, loaded))[0]);
  expect(fields).toEqual([adding, editing]);
});

test("the edit form lets pass what it did not change: an odd number, and what nobody was asked for", () => {
  const imported = { ...sound, cellPhone: "ext. 12", gender: "", classId: "0", reportTo: [] };
  expect(firstFault(imported, lists, imported)).toEqual({});
});
