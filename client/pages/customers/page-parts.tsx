/*
 * Shares small parts among the customer pages: the text of an empty grid, a panel that leads to a
 * search page, a form handler and the texts of failed requests. In editionTexts the statuses 400,
 * 403 and 404 each get a function that appends the answer's responseMessage, while failure is one
 * general text.
 */
import { Button } from "@mantine/core";
import { IconSearch } from "@tabler/icons-react";
import type { SubmitEvent } from "react";
import type { Envelope } from "../../../contract/endpoint";
import { operationFailed } from "../../common/request/answer-texts";
import { Panel } from "../../parts/list-page";
import { EmptyState } from "../../parts/note";

export const noRecords = { empty: "No Record(s) Found" };

/** In place of a page that was opened without the person whom it should show. */
export const ChooseFirst = ({ message, page }: { message: string; page: string }) => (
  <Panel>
    <EmptyState
      action={
        <Button component="a" href={page} leftSection={<IconSearch size={18} />}>
          Search
        </Button>
      }
    >
      {message}
    </EmptyState>
  </Panel>
);

export const ChooseCustomerFirst = () => (
  <ChooseFirst message="Please choose a customer first." page="customerProfileSearch" />
);

export const submitting = (action: () => void) => (event: SubmitEvent) => {
  // Without this the browser would send the form itself and load a page anew.
  event.preventDefault();
  action();
};

/** The texts of the applicant's and the claim's request. */
export const editionTexts = {
  failure: operationFailed(),
  ...Object.fromEntries(
    [400, 403, 404].map((code) => [
      code,
      ({ responseMessage }: Envelope) => `Response FAIL...${responseMessage}`,
    ]),
  ),
};
