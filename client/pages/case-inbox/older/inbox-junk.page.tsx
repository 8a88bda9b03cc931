/*
 * Opens the older inbox on the Junk status when it loads.
 */
import { openOlderInbox } from "./older-inbox";

openOlderInbox("Junk");
