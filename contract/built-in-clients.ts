/** Stakeholders join this organisation when their link names none. */
export const defaultClientName = "Norvale Stakeholder";

/** The page `stkholdersnuplink` leads to this organisation. */
export const linkedClientName = "KESTRIN Services Ltd";
