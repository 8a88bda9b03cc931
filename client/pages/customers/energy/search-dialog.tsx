/*
 * Lets the user search customers by brand and by the filters of a layout, and hands the chosen
 * row's poiId to the caller. The brand lives in useBrands, while the filter fields and the cluster
 * fields share one values object that each of them replaces as a whole. Submitting the form joins
 * both in searchBody and sends the search, whose answer fills the grid inside the same form. An
 * answer of exactly maxFound rows adds a note, since more customers may match.
 */
import { Anchor, Button, NativeSelect, TextInput } from "@mantine/core";
import { useEffect, useState } from "react";
import type { Answer } from "../../../../contract/subjects";
import { asOperation } from "../../../common/request/answer-texts";
import { useSearch } from "../../../common/request/use-search";
import { useService } from "../../../common/request/use-service";
import { contextAsNumbers, contextAsTexts } from "../../../common/signed-in/user";
import { loadCharts } from "../../../parts/chart/chart";
import { DialogFrame } from "../../../parts/dialog-frame";
import { groupOptions, offeredOrFirst, toOptions, withPlaceholder } from "../../../parts/form/options";
import { Fields, FormButtons } from "../../../parts/form/record-form";
import { type Column, DataGrid } from "../../../parts/grid";
import { Note } from "../../../parts/note";
import classes from "../customers.module.css";
import { noRecords, submitting } from "../page-parts";
import { type FilterValues, filters, type Layout, maxFound, searchBody } from "./layouts";

const root = "restBqCustomerProfileWsUrl";
type Row = Required<Answer<typeof root, "loadCustomerPoi">>["poiSearchDetails"][number];

interface FieldProps {
  values: FilterValues;
  onChange(values: FilterValues): void;
}

/**
 * Draws one field for each key of the layout, in the layout's order. A change hands on a copy of
 * values with one key replaced, so the entries of the other fields, the season among them, are
 * kept.
 */
const FilterFields = ({ layout, values, onChange }: FieldProps & { layout: Layout }) =>
  layout.filters.map((key) => {
    const filter = filters[key];
    const field = {
      label: filter.label,
      onChange: (event: { currentTarget: { value: string } }) =>
        onChange({ ...values, [key]: event.currentTarget.value }),
    };
    // A select shows its first choice until the user changes it, but that choice is not written to
    // values: an untouched filter has no entry there when searchBody gets them.
    return "choices" in filter ? (
      <NativeSelect
        key={key}
        {...field}
        data={filter.choices}
        value={values[key] ?? filter.choices[0]?.value}
      />
    ) : (
      <TextInput key={key} {...field} value={values[key] ?? ""} maxLength={200} />
    );
  });

/** No layout shows these two at present. */
function ClusterFields({ brand, values, onChange }: FieldProps & { brand: string }) {
  // Until a season is picked this is "-1", and the cluster request below then gets undefined in
  // place of its input.
  const { seasonCluster: season = "-1" } = values;
  const seasons = useService(
    root,
    "loadSeason",
    { projectId: contextAsNumbers().projectId },
    asOperation("loadSeason"),
  );
  const clusters = useService(
    root,
    "loadCluster",
    season === "-1" ? undefined : { projectGroupId: Number(brand), season },
    asOperation("loadCluster"),
  );
  return (
    <div hidden>
      <NativeSelect
        label="Season Cluster"
        data={withPlaceholder(
          "--- select ---",
          toOptions(seasons.data?.seasonList, (row) => [row.id, row.name]),
        )}
        value={season}
        error={seasons.error}
        onChange={(event) => onChange({ ...values, seasonCluster: event.currentTarget.value })}
      />
      <NativeSelect
        label="Cluster"
        data={toOptions(clusters.data?.clusterPoiSearchs, (row) => [row.clusterId, row.clusterName])}
        error={clusters.error}
      />
    </div>
  );
}

/**
 * The headings are matched by position: account number, email, first name, last name. A layout
 * must list them in this order.
 */
function columnsOf({ headings, opensProfile }: Layout, onChoose: (poiId: number) => void): Column<Row>[] {
  // The explicit button type matters: the grid stands inside the search form, where a button
  // without a type would submit the form and search again.
  const link = ({ poiId, accountNumber }: Row) => (
    <Anchor component="button" type="button" className={classes.link} onClick={() => onChoose(poiId)}>
      {accountNumber}
    </Anchor>
  );
  return [
    { header: headings[0], value: (row) => row.accountNumber, cell: opensProfile ? link : undefined },
    { header: headings[1], value: (row) => row.email, minWidth: 240 },
    { header: headings[2], value: (row) => row.firstName, minWidth: 150 },
    { header: headings[3], value: (row) => row.lastName, minWidth: 150 },
  ];
}

/**
 * The state holds only what the user picked. The value handed out is worked out at each render
 * from that pick and the loaded choices, and is "" when there is none.
 */
function useBrands(opened: boolean) {
  // A closed dialog passes undefined as input; the project's id is read only once the dialog is
  // open.
  const query = useService(
    "restAdminWsUrl",
    "loadProjectGroups",
    opened ? { projectId: contextAsNumbers().projectId } : undefined,
    asOperation("loadProjectGroups"),
  );
  const [chosen, choose] = useState("");
  // Forgets the picked brand when the dialog closes. Setting state during render makes React
  // render again at once, and the test of chosen ends this after one round.
  if (!opened && chosen) choose("");
  const data = groupOptions(query.data?.projects);
  return {
    data,
    error: query.error,
    choose,
    value: offeredOrFirst(data, chosen) ?? "",
  };
}

interface Props {
  layout: Layout;
  opened: boolean;
  onClose(): void;
  /**
   * The dialog does not close itself after a choice: that is left to the caller.
   */
  onChoose(poiId: number): void;
}

export function EnergySearch({ layout, opened, onClose, onChoose }: Props) {
  const brand = useBrands(opened);
  // Unlike the brand, these entries are not cleared when the dialog closes.
  const [values, setValues] = useState<FilterValues>({});
  // The search's key is also the React key of the grid, so a different key mounts a new grid
  // without the state of the old one.
  const search = useSearch(root, "loadCustomerPoi");
  const searchCustomerPoi = () => {
    search.send({ ...contextAsTexts(), customerSearch: searchBody(values, brand.value) });
    // For the profile that is chosen next.
    void loadCharts();
  };
  // On a phone the result would begin below the edge of the screen.
  useEffect(() => {
    // With "nearest" nothing moves when the result is already in full view.
    if (search.query.data) document.getElementById("divGridData")?.scrollIntoView({ block: "nearest" });
  }, [search.query.data]);
  return (
    <DialogFrame
      id="teacherResponseDivId"
      title="Search Customer"
      size="lg"
      opened={opened}
      onClose={onClose}
    >
      <form onSubmit={submitting(searchCustomerPoi)}>
        <Fields columns>
          <NativeSelect
            label="Brand"
            data={brand.data}
            value={brand.value}
            error={brand.error}
            onChange={(event) => brand.choose(event.currentTarget.value)}
          />
          <FilterFields layout={layout} values={values} onChange={setValues} />
          <ClusterFields brand={brand.value} values={values} onChange={setValues} />
        </Fields>
        <div id="divGridData" className={classes.result}>
          {search.key && (
            <DataGrid
              key={search.key}
              label="Customers"
              query={search.query}
              rows={(answer) => answer.poiSearchDetails}
              rowKey={(row) => row.poiId}
              pageSize={5}
              texts={noRecords}
              columns={columnsOf(layout, onChoose)}
            />
          )}
          {search.query.data?.poiSearchDetails?.length === maxFound && (
            <Note>The first {maxFound} are shown.</Note>
          )}
        </div>
        <FormButtons>
          <Button variant="default" onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit">Search</Button>
        </FormButtons>
      </form>
    </DialogFrame>
  );
}
