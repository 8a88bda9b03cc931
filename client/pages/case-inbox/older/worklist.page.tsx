/*
 * Opens the older inbox with "New" as soon as the module is loaded.
 */
import { openOlderInbox } from "./older-inbox";

openOlderInbox("New");
