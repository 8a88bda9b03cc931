import { NativeSelect } from "@mantine/core";
import { asOperation } from "../../common/request/answer-texts";
import { type Query, useService } from "../../common/request/use-service";
import { none, toOptions } from "../../parts/form/options";
import { NotLoaded } from "../../parts/not-loaded";
import { administration } from "./messages";
import type { Option } from "./pick-lists";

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
        withAsterisk
        data={data}
        onChange={(event) => onChange(event.currentTarget.value)}
        {...rest}
      />
      {query.error && <NotLoaded message={query.error} onRetry={query.reload} />}
    </div>
  );
}

/** `operation` is what a page calls this load when it breaks down. */
export function useClients(operation = "loadClients") {
  const query = useService(administration, "loadClients", {}, asOperation(operation));
  const options = toOptions(query.data?.clients, (client) => [client.clientId, client.clientName]);
  return { label: "Select Client", placeholder: "Select Client", query, options };
}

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
  const options = toOptions(query.data?.projects, (project) => [project.projectId, project.projectName]);
  const chosen = options.find(({ value }) => value === picked) ?? options[0];
  return { query, options, value: chosen?.value ?? none };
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
