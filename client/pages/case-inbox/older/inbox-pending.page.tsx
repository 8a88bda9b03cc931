/*
 * Opens the older inbox on the Pending status when it loads.
 */
import { openOlderInbox } from "./older-inbox";

openOlderInbox("Pending");
