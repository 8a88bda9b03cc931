/*
 * Supplies the choices of customer group and cities with which Dunmere customers are requested.
 * Fixed choices serve the first load and Reset, and chosenCustomers reads the user's own from the
 * page. The two lists depend on each other: a change of group requests its cities.
 */
import type { UtilityChoice } from "../layers/point-details";
import type { GeoPageContext } from "../page-context";
import { absentList, askMapConfiguration, loadList, optionsOf, toOption } from "../requests";
import { metres } from "../view";
import { commaList } from "../where";
import { control, listPair } from "./edition";

export const Dunmere_onchangeTopic = metres(-8305188.87, 4928776.13, -7935845.15, 5051075.38);

export const defaultGroup = "45";
const defaultCities = ["Bellport", "Albertson", "C Moriches", "Dix Hills", "E Islip", "Garden City"];

/**
 * The same cities in two forms: one comma-separated text in city, separate names in areas.
 */
export const firstCustomers: UtilityChoice = {
  groupId: defaultGroup,
  city: defaultCities.join(),
  areas: defaultCities,
};

/** Fair Harbor's customers are shown without its postal area. */
export const resetCustomers: UtilityChoice = {
  ...firstCustomers,
  city: "Bellport,Albertson,C Moriches,Dix Hills,E Islip,Fair Harbor,Garden City",
};

/**
 * Both forms come from the one city list, so city and areas agree here, unlike in resetCustomers.
 */
export const chosenCustomers = (page: GeoPageContext, groupList: string): UtilityChoice => ({
  groupId: page.value(groupList),
  city: commaList(page.chosen("city")),
  areas: page.chosen("city"),
});

/** A list of groups, and that of the chosen group's cities. */
export const groupAndCities = (groupList: string) =>
  listPair(
    control("one", groupList, "CustomerGroupName", (page) =>
      loadList(
        page,
        "city",
        "getDunmereCityList",
        { customerGroupName: page.value(groupList) },
        { field: "city" },
      ),
    ),
    "city",
    "City",
  );

/** Some lists hold the groups' ids as their values, and others their names. */
export async function loadCustomerGroups(
  page: GeoPageContext,
  listsOfIds: string[],
  listsOfNames: string[] = [],
) {
  // One request serves all the lists named by the caller.
  const groups = await askMapConfiguration(page.webserviceUrl, "getDunmereCustomerGroupList", {
    projectId: page.ProjectId,
  });
  // An absent list counts as a failure; the undefined makes firstLoad skip its load.
  if (!groups || groups === absentList) return undefined;
  for (const id of listsOfIds)
    page.fillList(
      id,
      groups.map(({ cusI, cusN }) => toOption(cusI, cusN)),
    );
  for (const id of listsOfNames) page.fillList(id, optionsOf(groups, "cusN"));
  return groups;
}
