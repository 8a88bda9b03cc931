import { Checkbox } from "@mantine/core";
import { useState } from "react";

interface Options {
  id?: string;
  label: string;
  startsTicked?: boolean;
  onChange?(): void;
}

/** The "Show Inactive" box of a list, and the rows that it lets through. */
export function useInactiveFilter({ id, label, startsTicked = false, onChange }: Options) {
  const [showsInactive, setShowsInactive] = useState(startsTicked);
  const showInactiveRecords = () => {
    setShowsInactive(!showsInactive);
    onChange?.();
  };
  return {
    showsInactive,
    isShown: (row: { active: string }) => showsInactive || row.active === "Y",
    checkbox: <Checkbox id={id} label={label} checked={showsInactive} onChange={showInactiveRecords} />,
  };
}
