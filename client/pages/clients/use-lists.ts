/*
 * Loads the lists that the client screens choose from and turns them into options for select
 * fields. The hooks wrap useService with the request, its body and the texts for its answers, so
 * callers deal with data and errors only. The exported types are derived from the hooks and follow
 * any change in what these return.
 */
import { asOperation, timedOut } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { text } from "../../common/texts/labels";
import { toOptions } from "../../parts/form/options";
import { root } from "./messages";

export type RegisterType = "SFTP" | "INV";

/**
 * A function, so the labels are looked up at each call and not once when the module loads, as they
 * are for reportingTypes.
 */
export const registerTypes = () => [
  { value: "SFTP", label: text("register_type_sftp", "SFTP") },
  { value: "INV", label: text("register_type_inviteCode", "Invite Code") },
];

export const reportingTypes = [
  { value: "Y", label: text("client_singleReporting", "Single Reporting") },
  { value: "N", label: text("client_allReporting", "All Reporting") },
];

/**
 * Joins three independent queries. In failed stands the first query with an error, in the order
 * zones, languages, countries, or undefined where none has one.
 */
export function usePickLists() {
  const zones = useService(root, "loadTimeZoneList", {}, asOperation("loadTimeZoneList"));
  const languages = useService(root, "languageForVoxtrel", {}, { texts: { failure: timedOut } });
  const countries = useService(root, "countryForVoxtrel", {}, asOperation("getVoxtrelCountrys"));
  return {
    failed: [zones, languages, countries].find((query) => query.error),
    timeZones: toOptions(zones.data?.timeZones, (zone) => [
      zone.timeZoneId,
      `${zone.timeZoneName}( ${zone.timeZoneOffset} )`,
    ]),
    languages: toOptions(languages.data?.languageList, (one) => [
      one.languageId,
      `${one.aliasLanguage} (${one.languageName})`,
    ]),
    countries: toOptions(countries.data?.countryList, (one) => [one.countryId, one.countryName]),
  };
}
export type PickLists = ReturnType<typeof usePickLists>;

/** The clients that the caller administers, the own one first. */
export const useClients = () => useService(root, "loadProjectClients", {}, asOperation("getClients"));
export type Clients = NonNullable<ReturnType<typeof useClients>["data"]>;

/**
 * Without a client id, or with 0, undefined is passed in place of a body. Components can thus call
 * the hook in every render, as React demands, even before a client is known.
 */
export const useProjects = (clientId?: number) =>
  useService(
    root,
    "loadUserProjectsAscOrder",
    clientId ? { clientId: String(clientId), userId: "-1", projectId: "-1" } : undefined,
    {
      keepPrevious: true,
      ...asOperation("getProject", {
        200: "No Company Record Found",
        refused: "Database Exception Occurred",
      }),
    },
  );
