import { operationFailed } from "../../common/request/answer-texts";
import { useService } from "../../common/request/use-service";
import { root } from "./result";

export interface Option {
  value: string;
  label: string;
}

export const options = <T>(
  entries: T[] | undefined,
  describe: (entry: T) => [string | number, string],
): Option[] => (entries ?? []).map(describe).map(([value, label]) => ({ value: String(value), label }));

export const none = "-1";
export const withPlaceholder = (label: string, entries: Option[]) => [{ value: none, label }, ...entries];

export function usePickLists() {
  const failing = (operation: string) => ({ texts: { failure: operationFailed(operation) } });
  const zones = useService(root, "loadTimeZoneList", {}, failing("loadTimeZoneList"));
  const languages = useService(
    root,
    "languageForVoxtrel",
    {},
    { texts: { failure: "Your session has timed out OR Something went wrong please login again" } },
  );
  const countries = useService(root, "countryForVoxtrel", {}, failing("getVoxtrelCountrys"));
  return {
    failed: [zones, languages, countries].find((query) => query.error),
    timeZones: options(zones.data?.timeZones, (zone) => [
      zone.timeZoneId,
      `${zone.timeZoneName}( ${zone.timeZoneOffset} )`,
    ]),
    languages: options(languages.data?.languageList, (one) => [
      one.languageId,
      `${one.aliasLanguage} (${one.languageName})`,
    ]),
    countries: options(countries.data?.countryList, (one) => [one.countryId, one.countryName]),
  };
}
export type PickLists = ReturnType<typeof usePickLists>;

export const useProjects = (clientId?: number) =>
  useService(
    root,
    "loadUserProjectsAscOrder",
    clientId ? { clientId: String(clientId), userId: "-1", projectId: "-1" } : undefined,
    {
      texts: {
        200: "No Company Record Found",
        refused: "Database Exception Occurred",
        failure: operationFailed("getProject"),
      },
    },
  );
