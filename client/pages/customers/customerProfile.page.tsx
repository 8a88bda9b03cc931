/*
 * Shows an under-construction notice in a page named by the menu entry "Customer Profile", with an
 * empty allChartContainer element below it.
 */
import { openInnerPage } from "../../frame/inner-page";
import { ListPage } from "../../parts/list-page";
import { UnderConstruction } from "../shell/shared";
import { namedByMenu } from "./page-parts";

const Placeholder = () => (
  <ListPage {...namedByMenu("Customer Profile")}>
    <UnderConstruction />
    <div id="allChartContainer" />
  </ListPage>
);

openInnerPage(<Placeholder />, "Orvix - Customer Profile");
