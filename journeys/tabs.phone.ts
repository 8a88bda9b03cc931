/*
 * Registers the tests that testTabs declares, by calling it on load.
 */
import { testTabs } from "./tabs";

testTabs();
