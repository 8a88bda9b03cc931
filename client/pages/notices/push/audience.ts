import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { contextWithLanguage } from "../../../common/signed-in/user";
import { text } from "../../../common/texts/labels";
import type { Detail } from "../../../parts/detail-list";
import type { Option } from "../../../parts/form/options";
import { keyedOptions, projectOptions } from "../../../parts/form/options";

const root = "restConfigurationWsUrl";

export type Chosen = Record<"companies" | "genders" | "departments" | "userTypes", string[]>;

export const captions = () => ({
  gender: text("default_gender", "Gender"),
  department: text("default_class", "Department"),
  userType: text("default_grade", "User Type"),
  users: text("totalusercount", "Total user count"),
});

const genders = (): Option[] => [
  { value: "M", label: text("default_boy", "Male") },
  { value: "F", label: text("default_girl", "Female") },
];

function useLists() {
  const { projectId, userId, clientId, languageId } = contextWithLanguage();
  const language = { languageId: ` ${languageId}` };
  const name = "loadVoxtrelSchoolList";
  const schools = useService(
    "restVoxtrelWorkListWsUrl",
    name,
    { projectId, userId, clientId },
    asOperation(name),
  );
  const classes = useService(root, "getClass", { clientId, ...language }, { empty: [200] });
  const grades = useService(root, "getGrade", { clientId, userId, projectId, ...language });

  return {
    companies: projectOptions(schools.data?.schoolList),
    departments: keyedOptions(classes.data?.poiLists),
    userTypes: keyedOptions(grades.data?.poiLists),
    queries: [schools, classes, grades],
  };
}

/** The pick lists of the compose dialog, the filter that the choices make, and how many it reaches. */
export function useAudience(chosen: Chosen) {
  const { queries, ...lists } = useLists();
  const options = { ...lists, genders: genders() };
  const picked = (name: keyof Chosen) => options[name].filter(({ value }) => chosen[name].includes(value));
  const ids = (name: keyof Chosen) =>
    picked(name)
      .map(({ value }) => value)
      .join(",");
  const filter = {
    projectIDS: ids("companies"),
    gender: (chosen.genders.length === 1 ? ids("genders") : "-1") as "M" | "F" | "-1",
    classIds: ids("departments") || "-1",
    gradeIds: ids("userTypes") || "-1",
    clientId: contextWithLanguage().clientId,
  };
  const count = useService(root, "loadMobileDeviceCount", filter.projectIDS ? filter : undefined);
  const counted = (name: "iosCount" | "androidCount" | "userCount") =>
    count.isLoading ? "…" : (count.data?.[name] ?? 0);

  const names = (name: keyof Chosen) =>
    picked(name)
      .map(({ label }) => label)
      .join(",") || text("default_none", "None");
  const allOrNames = (name: keyof Chosen) =>
    picked(name).length === options[name].length ? text("default_all", "All") : names(name);
  // Whoever has joined from outside is of none of these types, also as a team lead.
  const remark =
    picked("userTypes").length > 0
      ? text("push_withoutStakeholders", "without stakeholders")
      : text("push_withStakeholders", "everybody, including stakeholders");
  const summary: Detail[] = [
    [text("pushNotificationSchoolList", "School List"), names("companies")],
    [captions().gender, names("genders")],
    [captions().department, allOrNames("departments")],
    [captions().userType, `${allOrNames("userTypes")} (${remark})`],
  ];
  const phones: Detail[] = [
    ["Ios", counted("iosCount")],
    ["Android", counted("androidCount")],
  ];
  const failed = [...queries, count].find(({ error }) => error);
  const isLoading = queries.some((query) => query.isLoading);
  return { options, isLoading, filter, summary, failed, phones, userCount: counted("userCount") };
}
export type Audience = ReturnType<typeof useAudience>;
