/*
 * Entry page that starts the edition "fenmoor" as soon as it loads.
 */
import { openEdition } from "../js/open-edition";

openEdition("fenmoor");
