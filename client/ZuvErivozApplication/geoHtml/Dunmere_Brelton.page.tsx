/*
 * Entry page that starts the edition "Dunmere_Brelton" as soon as it loads.
 */
import { openEdition } from "../js/open-edition";

openEdition("Dunmere_Brelton");
