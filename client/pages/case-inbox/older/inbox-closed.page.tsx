/*
 * Opens the older inbox on the Closed status when it loads.
 */
import { openOlderInbox } from "./older-inbox";

openOlderInbox("Closed");
