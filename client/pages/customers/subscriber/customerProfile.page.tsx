/*
 * Opens a page that loads no profile: it points the user to the search, adds the UnderConstruction
 * part and holds an empty allChartContainer element.
 */
import { openInnerPage } from "../../../frame/inner-page";
import { namedByMenu } from "../../../frame/side-menu-entries";
import { ListPage } from "../../../parts/list-page";
import { UnderConstruction } from "../../shell/shared";
import { ChooseFirst } from "../page-parts";

const Placeholder = () => (
  <ListPage {...namedByMenu("Customer Profile")}>
    <ChooseFirst message="A customer's profile opens from the search." page="customerProfileSearch" />
    <UnderConstruction />
    <div id="allChartContainer" />
  </ListPage>
);

openInnerPage(<Placeholder />, "Orvix - Customer Profile");
