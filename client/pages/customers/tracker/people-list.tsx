import { Button, NativeSelect, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { contextAsNumbers } from "../../../common/signed-in/user";
import type { Alias } from "../../../common/texts/use-aliases";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import classes from "../customers.module.css";
import { rowsOfPage } from "../row-window";
import { networks } from "./hand-over";

const root = "restConfigurationWsUrl";
const blank = { firstName: "", lastName: "", handle: "", network: "twitter" };
export type TrackerSearch = typeof blank;

function searchOf({ firstName, lastName, handle, network }: TrackerSearch, active: string) {
  const { userId, clientId, projectId } = contextAsNumbers();
  const searchBy = firstName && lastName ? "A" : firstName ? "F" : lastName ? "L" : "";
  const socialMediaRefId = handle || "-1";
  return {
    searchBy,
    poiTracker: {
      firstName,
      lastName,
      socialMediaRefId,
      userId,
      clientId,
      projectId,
      active,
      socialMediaType: network,
    },
  };
}

/** One window of the tracked people, or of those whom a search finds. */
export function useTrackedPeople(page: number, search: TrackerSearch | undefined, showsInactive: boolean) {
  const [fromPageNumber, toPageNumber] = rowsOfPage(page);
  const rows = { ...contextAsNumbers(), fromPageNumber, toPageNumber };
  const active = showsInactive ? "-1" : "Y";
  const list = useService(
    root,
    "getPoiTrackerList",
    search ? undefined : { ...rows, active },
    asOperation("getTrackedPOIList"),
  );
  const found = useService(
    root,
    "getTrackerPoiSearchList",
    search && { ...rows, ...searchOf(search, active) },
    asOperation("getPoiSearchList"),
  );
  return search ? { ...found, data: found.data?.poiTrackers } : { ...list, data: list.data?.poiTracker };
}

export function TrackerSearchRow({
  alias,
  onSearch,
}: {
  alias: Alias;
  onSearch(search?: TrackerSearch): void;
}) {
  const form = useForm({ initialValues: blank });
  const isSearched = form.onSubmit((typed) =>
    onSearch(typed.firstName || typed.lastName || typed.handle ? typed : undefined),
  );
  const reset = () => {
    form.reset();
    onSearch(undefined);
  };
  return (
    <form className={classes.searchRow} onSubmit={isSearched}>
      <Fields columns>
        <TextInput
          label={alias("firstName", "First Name")}
          maxLength={200}
          {...form.getInputProps("firstName")}
        />
        <TextInput
          label={alias("lastName", "Last Name")}
          maxLength={200}
          {...form.getInputProps("lastName")}
        />
        <TextInput
          label={alias("socialMediaUserName", "Social Media Name")}
          maxLength={200}
          {...form.getInputProps("handle")}
        />
        <NativeSelect label="Social Media Type" data={networks} {...form.getInputProps("network")} />
      </Fields>
      <FormButtons>
        <Button variant="default" onClick={reset}>
          {alias("reset", "Reset")}
        </Button>
        <Button type="submit">{alias("search", "Search")}</Button>
      </FormButtons>
    </form>
  );
}
