export interface Option {
  value: string;
  label: string;
}

/** The value of a list's placeholder. */
export const none = "-1";

export const option = (value: string | number, label = String(value)): Option => ({
  value: String(value),
  label,
});

export const toOptions = <T>(
  entries: readonly T[] | undefined,
  describe: (entry: T) => [string | number, string],
) => (entries ?? []).map((entry) => option(...describe(entry)));

/** From texts by value. */
export const listedOptions = (texts: Record<string, string>) =>
  toOptions(Object.entries(texts), (entry) => entry);

/** For the service's pick lists, whose `value` is the label. */
export const keyedOptions = (entries: { key: string; value: string }[] | undefined) =>
  toOptions(entries, ({ key, value }) => [key, value]);

export const projectOptions = (projects: { projectId: number; projectName: string }[] | undefined) =>
  toOptions(projects, (project) => [project.projectId, project.projectName]);

export const clientOptions = (clients: { clientId: number; clientName: string }[] | undefined) =>
  toOptions(clients, (client) => [client.clientId, client.clientName]);

export const groupOptions = (groups: { projectGroupId: number; projectGroupName: string }[] | undefined) =>
  toOptions(groups, (group) => [group.projectGroupId, group.projectGroupName]);

export const monthOptions = "Jan Feb Mar Apr May Jun July Aug Sep Oct Nov Dec"
  .split(" ")
  .map((label, i) => option(i + 1, label));

export const withPlaceholder = (label: string, entries: Option[], value = none) => [
  { value, label },
  ...entries,
];

/** What a list offers for a record: the active entries, and of the others those that it has already. */
export const choicesFor = <T extends { active: string }>(
  entries: readonly T[] | undefined,
  chosen: readonly (string | number)[],
  describe: (entry: T) => [string | number, string],
) =>
  (entries ?? []).flatMap((entry) => {
    const [value, label] = describe(entry);
    if (entry.active === "Y") return option(value, label);
    return chosen.map(String).includes(String(value)) ? option(value, `${label} (inactive)`) : [];
  });

export const labelOf = (options: Option[], value: string) =>
  options.find((one) => one.value === value)?.label;

/** The wanted value where the list offers it, else the first. */
export const offeredOrFirst = (options: Option[], wanted?: string) =>
  (options.find(({ value }) => value === wanted) ?? options[0])?.value;
