import { NativeSelect } from "@mantine/core";
import { asOperation } from "../../common/request/answer-texts";
import { type Query, useService } from "../../common/request/use-service";
import type { Option } from "../../parts/form/options";
import { clientOptions, none, offeredOrFirst, projectOptions, toOptions } from "../../parts/form/options";
import { QueryError } from "../../parts/not-loaded";
import { administration } from "./messages";

interface Props {
  label: string;
  /** The text of a first entry that chooses nothing. */
  placeholder?: string;
  query: Query<unknown>;
  options: Option[];
  value: string;
  disabled?: boolean;
  onChange(value: string): void;
}

/** A required choice from a list that the service gives. */
export function Picker({ label, placeholder, query, options, onChange, ...rest }: Props) {
  const data = placeholder ? [{ value: none, label: placeholder }, ...options] : options;
  return (
    <div>
      <NativeSelect
        label={label}
        required
        data={data}
        onChange={(event) => onChange(event.currentTarget.value)}
        {...rest}
      />
      <QueryError of={query} />
    </div>
  );
}

/** `operation` is what a page calls this load when it breaks down. */
export function useClients(operation = "loadClients") {
  const query = useService(administration, "loadClients", {}, asOperation(operation));
  const options = clientOptions(query.data?.clients);
  return { label: "Select Client", placeholder: "Select Client", query, options };
}

/** The client that stands chosen until another is picked: the only one, or none. */
export const onlyClient = ({ options: [first, ...others] }: { options: Option[] }) =>
  first && others.length === 0 ? first.value : none;

/** Until another is picked, the client's first project stands chosen. */
export function useProjects(clientId: string, picked: string) {
  const query = useService(
    administration,
    "loadUserProjectsAscOrder",
    clientId === none ? undefined : { clientId, userId: "-1", projectId: "-1" },
    asOperation("Load Project List", {
      200: "No School Record Found",
      refused: "Database Exception Occurred",
    }),
  );
  const options = projectOptions(query.data?.projects);
  return { query, options, value: offeredOrFirst(options, picked) ?? none };
}

export function useModules(body: { clientId: string; userId: number } | undefined, operation: string) {
  const query = useService(
    administration,
    "getManagers",
    body && { ...body, isAdmin: "Y" },
    asOperation(operation),
  );
  const options = toOptions(query.data?.managerList, (module) => [module.managerId, module.managerName]);
  return { label: "Select Module", placeholder: "Select Module", query, options };
}

export const useMenusOfModule = (managerId: string) =>
  useService(
    administration,
    "getMenusByManager",
    managerId === none ? undefined : { managerId },
    asOperation("getMenusByManager"),
  );
