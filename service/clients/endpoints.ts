/*
 * Answers the calls by which clients, their projects and their invite codes are listed, checked,
 * founded and changed. A handler works out what the caller may reach, runs a query or a saving
 * function with that, and renames the stored columns to the fields of the answer. Handlers that
 * change a client pass the sent id through administeredClient first, because updateClient and
 * saveClientPlace know nothing of the caller. Saving a project or editing an invite code needs no
 * such step here, since those functions take the caller and check the rights themselves.
 */
import type { clients } from "../../contract/clients";
import type { Db } from "../core/database";
import { notAllowed, Refusal } from "../core/refusal";
import { flag, oneLine } from "../core/text";
import { closeSessions } from "../identity/sessions";
import type { Caller } from "../requests/caller";
import type { Handlers } from "../requests/endpoints";
import { ALL, administeredClient, projectScope } from "../requests/scope";
import { editInviteCode, inviteCodesOf } from "./invite-codes";
import { countries, countryIdOf, timeZones } from "./places";
import * as queries from "./queries";
import { administeredProject, saveClientPlace, saveClientProject, saveProjectSettings } from "./settings";

/**
 * The number picks both the body field to read and the column to compare it with, so these names
 * must be keys of both. Mode 4, for instance, looks for body.projectcode among the project codes.
 */
const checkedFields = new Map([
  [2, "clientcode"],
  [3, "clientname"],
  [4, "projectcode"],
  [5, "projectname"],
] as [number, Parameters<typeof queries.isTaken>[1]][]);

/** The projects that the caller may administer, in the order of the pickers. A manager reaches her own alone. */
async function projectsInPicker(db: Db, caller: Caller, clientId: number) {
  const all = await queries.projectsByName(db, clientId);
  // Undefined stands for no limit. An empty scope is still an array, so it filters out every
  // project instead of opening them all.
  const reached = caller.isAdmin ? undefined : await projectScope(db, caller);
  return reached ? all.filter(({ id }) => reached.includes(id)) : all;
}

/**
 * Lists that come out empty are answered with this refusal instead of an empty array. It is a
 * function so that each throw makes its own error.
 */
const noRecords = () => new Refusal(200, "Record Not Found");

export const clientHandlers: Handlers<typeof clients> = {
  restAdminWsUrl: {
    loadClients: async ({ db, caller }) => ({
      clients: (await queries.clientsOf(db, caller)).map(({ id, name }) => ({
        clientId: id,
        clientName: name,
      })),
    }),
    // Administrators get all projects of the organisation, unless they ask for their own as everybody does.
    loadProjects: async ({ db, caller, body }) => ({
      projects:
        caller.isAdmin && (body.userId === ALL || body.projectId !== ALL)
          ? await queries.projectsOfClient(db, caller)
          : await queries.projectsOfMember(db, caller.userId),
    }),
    // The project id comes from the page, so the query also gets the caller's client: a project of
    // another client yields an empty list.
    loadProjectGroups: async ({ db, caller, body }) => ({
      projects: await queries.groupsOfProject(db, body.projectId, caller.clientId),
    }),
    loadTimeZoneList: async () => ({ timeZones: timeZones() }),
    countryForVoxtrel: async () => ({ countryList: countries }),
    // A client without a country gets 0 from countryIdOf, which is why || puts ALL there, while a
    // missing language is null and needs only ??.
    loadProjectClients: async ({ db, caller }) => ({
      clients: (await queries.clientsOf(db, caller)).map(
        ({ code, name, registerType, country, languageId }) => ({
          clientCode: code,
          clientName: name,
          registerType,
          countryId: countryIdOf(country) || ALL,
          languageId: languageId ?? ALL,
        }),
      ),
      mayFoundClients: caller.isOperator,
    }),
    validateClientProjectCodeandName: async ({ db, caller, body }) => {
      const field = checkedFields.get(body.mode);
      if (!field) throw new Refusal(205, "There is no such check.");
      // Client codes and names are compared across all clients, so only the operator may ask about
      // them.
      if (field.startsWith("client") && !caller.isOperator) throw notAllowed();
      // The operator names the client by its code; a code that nobody has yet gives undefined, and
      // isTaken then reports project codes and names as free. For everybody else the sent client
      // code is ignored and their own client counts.
      const ownerId = caller.isOperator
        ? (await queries.clientByCode(db, oneLine(body.clientcode)))?.id
        : caller.clientId;
      return (await queries.isTaken(db, field, oneLine(body[field]), ownerId))
        ? { responseMessage: "Record Found" }
        : { responseCode: 200, responseMessage: "Record Not Found" };
    },
    // The type matters only when a client is founded. A project added to an existing client
    // follows the stored type, which also decides whether createProject issues invite codes.
    saveClientProject: ({ db, caller, body, service }) =>
      saveClientProject(db, service.config, caller, body, "SFTP"),
    saveInviteCodeClientProject: ({ db, caller, body, service }) =>
      saveClientProject(db, service.config, caller, body, "INV"),
    getClientRegisterType: async ({ db, caller, body }) => {
      // The sent code has an underscore for each whitespace character, so a stored "AB 12" is
      // found by "AB_12". Case must match, and if two codes come out alike, the first in the order
      // of clientsOf wins.
      const found = (await queries.clientsOf(db, caller)).find(
        ({ code }) => code.replace(/\s/g, "_") === body.clientCode,
      );
      if (!found) throw new Refusal(205, "Record Not Found");
      return { registerType: found.registerType };
    },
    getClientByRegType: async ({ db, caller, body }) => {
      const found = await queries.clientsOf(db, caller, body.registerType);
      if (found.length === 0) throw noRecords();
      return {
        clients: found.map((client) => ({
          clientId: client.id,
          clientName: client.name,
          clientCode: client.code,
          active: flag(client.active),
          isPassResetQue: flag(client.asksSecurityQuestions),
          countryId: countryIdOf(client.country),
          languageId: client.languageId ?? 0,
        })),
      };
    },
    loadUserProjectsAscOrder: async ({ db, caller, body }) => {
      // The client is settled before its projects are read; for a manager the list is then cut
      // down to the projects in her scope.
      const found = await projectsInPicker(db, caller, await administeredClient(db, caller, body.clientId));
      if (found.length === 0) throw noRecords();
      return {
        projects: found.map((project) => ({
          projectId: project.id,
          projectName: project.name,
          projectCode: project.code ?? "",
          timezone: project.timeZone,
          isSingleReporting: flag(project.isSingleReporting),
          otpAuthFlag: flag(project.asksOneTimeCode),
          escaltionFlag: flag(project.mailsEscalations),
          surveyFlag: flag(project.hasSurvey),
          junkEmailFlag: flag(project.sendsJunkMail),
        })),
      };
    },
    setCountryAndLangByClient: async ({ db, caller, body }) => {
      // The id must come from administeredClient, as saveClientPlace writes to whatever client it
      // is given.
      await saveClientPlace(db, await administeredClient(db, caller, body.clientId), body);
      return {};
    },
    setProjectTimeZone: async ({ db, caller, body, service }) => {
      await saveProjectSettings(db, service.config, caller, body);
      return {};
    },
    setClientActivation: async ({ db, caller, body }) => {
      const clientId = await administeredClient(db, caller, body.clientId);
      // This holds for both directions, and it keeps administrators from closing their own
      // sessions along with those of their members.
      if (clientId === caller.clientId)
        throw new Refusal(400, "You cannot change the status of your own client.");
      // Anything but "Y" deactivates.
      const active = body.clientActivationFlag === "Y";
      // One transaction, so that a client is not left inactive with its sessions still open if
      // closing them fails.
      await db.transaction(async (tx) => {
        await queries.updateClient(tx, clientId, { active });
        // They would otherwise revive when the client is activated again.
        if (!active) await closeSessions(tx, queries.membersOf(tx, clientId));
      });
      return {};
    },
    setPassResQueActivation: async ({ db, caller, body }) => {
      const clientId = await administeredClient(db, caller, body.clientId);
      await queries.updateClient(db, clientId, { asksSecurityQuestions: body.isPassResetQue === "Y" });
      return {};
    },
    // Before one is chosen, the picker shows the first project.
    loadInviteCodeList: async ({ db, caller, body }) => {
      // Without a choice this is the first project by name that the caller may administer. If
      // there is none, the id stays undefined and the answer is an empty list, not a refusal.
      const projectId =
        body.projectId === ALL
          ? (await projectsInPicker(db, caller, caller.clientId))[0]?.id
          : body.projectId;
      return {
        inviteCode:
          projectId === undefined
            ? []
            : await inviteCodesOf(db, await administeredProject(db, caller, projectId), caller.languageId),
      };
    },
    editInviteCodeDetails: async ({ db, caller, body }) => {
      // Trimming matters: the check of the limit allows no spaces, and a date of spaces alone must
      // count as not sent.
      await editInviteCode(db, caller, body.inviteCodeId, body.limit.trim(), body.expiryDate.trim());
      return {};
    },
  },
};
