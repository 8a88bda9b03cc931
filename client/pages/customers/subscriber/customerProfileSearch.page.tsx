/*
 * Searches customers by one chosen field and pages through the matches, and a click on a first
 * name opens that customer's details. The search button and the pager both end in getRecords,
 * which turns a page number into a range of rows, shows it and sends the request. The text in the
 * page box is the only record of the current page, so the pager computes its next page from it.
 * The chosen customer travels to the details page through the session, not through the address.
 */
import { ActionIcon, Anchor, Button, Radio, TextInput } from "@mantine/core";
import { IconChevronLeft, IconChevronRight, IconSearch } from "@tabler/icons-react";
import { useState } from "react";
import type { Answer } from "../../../../contract/subjects";
import { useSearch } from "../../../common/request/use-search";
import { contextAsTexts } from "../../../common/signed-in/user";
import { session } from "../../../common/stores";
import { openInnerPage } from "../../../frame/inner-page";
import { type Column, DataGrid } from "../../../parts/grid";
import { IconButton } from "../../../parts/icon-button";
import { ListPage, Panel } from "../../../parts/list-page";
import classes from "../customers.module.css";
import { noRecords, submitting } from "../page-parts";
import { pageIn, rowsOfPage } from "../row-window";
import { useProfileTitles } from "./use-profile-titles";

const root = "restBqCustomerProfileWsUrl";
/**
 * Rows asked for in one request. The grid has a pageSize of its own, 5, so a full answer of 10 is
 * more than one grid page.
 */
const recordLimit = 10;
/**
 * The keys are sent as nameSearchFlag, and their order here is the order of the radios. The
 * initial field "F" must stay one of them.
 */
const searchFields = {
  N: "Account Number",
  F: "First Name",
  L: "Last Name",
  A: "Business Name",
  E: "Email",
  P: "Phone",
};

type Customer = Required<Answer<typeof root, "loadReachoutCustomers">>["pois"][number];

/**
 * Runs on the click, before the browser follows the link, so the details page finds the id when it
 * reads the session.
 */
const loadCustomerProfile = (poiId: number) => session.set("applicantId", poiId);

const columns: Column<Customer>[] = [
  {
    header: "First Name",
    value: (row) => row.firstName,
    cell: ({ poiId, firstName }) => (
      <Anchor
        id={`custProfDetails${poiId}`}
        className={classes.link}
        href="customer-profile-details"
        onClick={() => loadCustomerProfile(poiId)}
      >
        {firstName}
      </Anchor>
    ),
    minWidth: 110,
  },
  { header: "Last Name", value: (row) => row.lastName },
  { header: "Account Number", value: (row) => row.accountNumber, align: "center" },
  { header: "Customer Segment", value: (row) => row.customerGroup, align: "center", stays: true },
];

interface PagerProps {
  range: readonly [number, number];
  pageNumber: string;
  onType(pageNumber: string): void;
  onPage(page: number): void;
}

function SearchPagination({ range: [startPage, endPage], pageNumber, onType, onPage }: PagerProps) {
  // Counts from the text in the box, not from the page last loaded: with "7" typed, Next asks for
  // 8 and Go, a step of 0, asks for 7. Previous on "1" stays at 1, and a text that is no number
  // counts as 1, so Next then gives 2. An empty box leads to page 1 whichever button is pressed.
  const step = (by: number) => onPage(pageNumber.trim() ? Math.max(1, pageIn(pageNumber) + by) : 1);
  return (
    <form id="searchPagination" className={classes.pager} onSubmit={submitting(() => step(0))}>
      <p>{`Displaying Items From ${startPage} To ${endPage}`}</p>
      <label htmlFor="pageNumber">Current Page : </label>
      <TextInput
        id="pageNumber"
        w={56}
        inputMode="numeric"
        value={pageNumber}
        onChange={(event) => onType(event.currentTarget.value)}
      />
      <Button type="submit" variant="light" px={12}>
        Go
      </Button>
      <span>
        <IconButton icon={IconChevronLeft} label="Previous" onClick={() => step(-1)} />
        <IconButton icon={IconChevronRight} label="Next" onClick={() => step(1)} />
      </span>
    </form>
  );
}

function CustomerSearch() {
  const titles = useProfileTitles();
  const search = useSearch(root, "loadReachoutCustomers");
  const [field, setField] = useState("F");
  const [typed, setTyped] = useState("");
  // Kept as text, so that the user can empty the box or be halfway through typing a number.
  const [pageNumber, setPageNumber] = useState("");
  // The rows last asked for, not the number found; 0 and 0 until getRecords first runs.
  const [range, setRange] = useState<readonly [number, number]>([0, 0]);
  // The search button calls this with 1, so a new search starts at the first page; the pager calls
  // it with the page from step.
  const getRecords = (page: number) => {
    // Page 3 with 10 rows a page gives 21 and 30.
    const rows = rowsOfPage(page, recordLimit);
    setPageNumber(String(page));
    setRange(rows);
    // With an empty search text the page and range above still change, but no request goes out.
    if (!typed) return;
    const [startPage, endPage] = [String(rows[0]), String(rows[1])];
    search.send({
      ...contextAsTexts(),
      name: typed,
      userName: "-1",
      customerGroup: "-1",
      nameSearchFlag: field,
      startPage,
      endPage,
    });
  };
  return (
    <ListPage title="Customer Profile" breadcrumb={["Sornet", "Customer Profile"]}>
      <Panel title={titles.first} foldable>
        <div className={classes.searchForm}>
          <Radio.Group aria-label="Search by" value={field} onChange={setField}>
            <div className={classes.choices}>
              {Object.entries(searchFields).map(([flag, label]) => (
                <Radio key={flag} value={flag} label={label} />
              ))}
            </div>
          </Radio.Group>
          <div className={classes.searchText}>
            <TextInput
              id="searchTextField"
              aria-label="Search text"
              maxLength={500}
              value={typed}
              onChange={(event) => setTyped(event.currentTarget.value)}
            />
            <ActionIcon size="input-sm" title="Search" aria-label="Search" onClick={() => getRecords(1)}>
              <IconSearch size={20} />
            </ActionIcon>
          </div>
        </div>
        <div id="tbodyGridData">
          {search.key && (
            <DataGrid
              key={search.key}
              label="Customers"
              query={search.query}
              rows={(answer) => answer.pois}
              rowKey={(row) => row.poiId}
              pageSize={5}
              columns={columns}
              texts={noRecords}
            />
          )}
        </div>
        <SearchPagination range={range} pageNumber={pageNumber} onType={setPageNumber} onPage={getRecords} />
      </Panel>
    </ListPage>
  );
}

openInnerPage(<CustomerSearch />, "Orvix - Customer Profile");
