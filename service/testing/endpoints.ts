import type { Subject } from "../../contract/endpoint";
import { endpointPath, type ServiceRoot } from "../../contract/roots";
import { contracts } from "../../contract/subjects";

/** Every endpoint of every subject, also those that are yet to come. */
export const endpoints = Object.values<Subject>(contracts).flatMap((subject) =>
  Object.entries(subject).flatMap(([root, named]) =>
    Object.entries(named).map(([name, endpoint]) => ({
      ...endpoint,
      name,
      url: endpointPath(root as ServiceRoot, name),
    })),
  ),
);
