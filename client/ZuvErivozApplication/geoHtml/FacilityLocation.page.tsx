/*
 * Entry page that starts the edition "FacilityLocation" as soon as it loads.
 */
import { openEdition } from "../js/open-edition";

openEdition("FacilityLocation");
