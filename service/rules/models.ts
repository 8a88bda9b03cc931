/*
 * Answers the requests about analytics models and about their assignment to projects. A model
 * belongs to a client, an assignment to a client and a project, and the handlers first establish
 * what the caller may reach before they change anything. Both list requests for models share
 * listModels, and saving goes through saveForm with a description of the form's values. Uploaded
 * test files are stored on disk under the model's id; no model is run.
 */
import { randomBytes } from "node:crypto";
import { rename } from "node:fs/promises";
import { join } from "node:path";
import { and, asc, eq, inArray, type SQL } from "drizzle-orm";
import type { RequestOf } from "../../contract/endpoint";
import type { rules } from "../../contract/rules";
import { shownMoment } from "../core/dates";
import { activeFilter, checkedName, checkName, unlessDuplicate } from "../core/records";
import { notFound, Refusal } from "../core/refusal";
import { baseName, flag, oneLine } from "../core/text";
import { storeFile } from "../files/storage";
import type { Call } from "../requests/endpoints";
import { saveForm } from "../requests/forms";
import {
  ALL,
  changeOwn,
  claimedOwn,
  claimedProject,
  clientScope,
  ownRow,
  projectScope,
  switchOwn,
} from "../requests/scope";
import { client, project } from "../tables/clients";
import { module } from "../tables/menus";
import { analyticsModel, modelAssignment } from "../tables/rules";
import type { AnalyticsHandlers } from "./rules";
import { ownToSave, reachedRow } from "./scope";

const languages = ["Python", "R", "Php", "Perl"];
const maxTestFileBytes = 10 * 1024 * 1024;

/**
 * Looks the model up within the clients the caller may reach, so an id alone is not enough.
 */
const ownModel = ({ db, caller, body }: Call<{ clientId: number }>, id: number) =>
  ownRow(db, analyticsModel, id, clientScope(caller, body.clientId));

/**
 * The client id comes from the claimed project and not straight from the body. An undefined
 * `which` is dropped by and(), which then lists all models of that client.
 */
async function listModels(call: Call<{ clientId: number; projectId: number }>, which?: SQL) {
  const { clientId, timeZone } = await claimedProject(call.db, call.caller, call.body);
  const rows = await call.db
    .select({ row: analyticsModel, managerName: module.name })
    .from(analyticsModel)
    .innerJoin(module, eq(module.id, analyticsModel.moduleId))
    .where(and(eq(analyticsModel.clientId, clientId), which))
    .orderBy(asc(analyticsModel.id));
  const modelLists = rows.map(({ row, managerName }) => ({
    modelId: row.id,
    managerId: row.moduleId,
    managerName,
    active: flag(row.active),
    modelName: row.name,
    modelFilePath: "",
    modelFileName: row.fileName,
    srcPath: "",
    targetPath: "",
    lang: row.language,
    createdOn: shownMoment(row.createdAt, "date", { languageId: 1, timeZone }),
    modelDescription: row.description,
    userId: row.accountId,
  }));
  return { modelLists };
}

/**
 * Tells saveForm how to read the sent model and what to check. baseName reduces a browser's path
 * such as "C:\fakepath\a.py" to "a.py".
 */
const modelForm = {
  valuesOf: ({ model }: Pick<RequestOf<typeof rules.restMatrelWsUrl.saveOrUpdate>, "model">) => ({
    name: oneLine(model.modelName),
    moduleId: model.managerId,
    language: model.lang,
    fileName: oneLine(baseName(model.modelFileName)),
    description: model.modelDescription.trim(),
    active: model.active === "Y",
  }),
  check({ name, fileName }: { name?: string; fileName?: string }) {
    checkName(name);
    checkName(fileName);
  },
};

export const modelHandlers = {
  loadManagers: (call) => {
    const { managerId } = call.body;
    return listModels(call, managerId === ALL ? undefined : eq(analyticsModel.moduleId, managerId));
  },
  getModelList: (call) => listModels(call, activeFilter(analyticsModel, call.body.active)),
  saveOrUpdate: async (call) => {
    const { db, caller, body } = call;
    const own = claimedOwn(call, body.model.modelId);
    if (!languages.includes(body.model.lang)) throw new Refusal(400, "Please Select Language.");
    // The lists join `module` with an inner join, so a model with an unknown manager would be
    // saved and then never shown.
    if (!(await db.$count(module, eq(module.id, body.model.managerId)))) throw notFound();
    // The account is the caller's own, whatever user the body names.
    const saved = await saveForm(db, analyticsModel, own, body, modelForm, { accountId: caller.userId });
    return { updateRecordCount: saved.id };
  },
  // Anything but "Y" switches the model off.
  activeDeactive: async (call) => {
    const active = call.body.activeStatusValue === "Y";
    await changeOwn(call.db, analyticsModel, claimedOwn(call, call.body.modelId), { active });
    return { updateRecordStatus: true };
  },
  uploadModelRelatedFiles: async (call) => {
    // Reach is settled before the file is decoded or written.
    const own = await ownModel(call, call.body.modelId);
    const testFileName = checkedName(baseName(call.body.fileName));
    // Node skips characters that are not base64 instead of failing, so unreadable input can end up
    // as zero bytes and be refused as empty.
    const bytes = Buffer.from(call.body.byteData, "base64");
    if (bytes.length === 0) throw new Refusal(400, "The file is empty.");
    if (bytes.length > maxTestFileBytes) throw new Refusal(400, "The file is larger than 10 MB.");
    // The earlier test file is replaced only by a whole new one.
    const path = join(call.service.config.dataDir, "model-tests", String(own.id));
    // The sent file name is used in the answer alone; the path is made from the model's id. The
    // random ending keeps two uploads at the same time from writing into one file, and staying in
    // the same directory lets rename replace the old file in one step.
    const unfinished = `${path}.${randomBytes(6).toString("hex")}`;
    await storeFile(unfinished, bytes);
    await rename(unfinished, path);
    return {
      fileUploadStatus: `The test file ${testFileName} is stored. Models are not run here, so no result is sent.`,
    };
  },
} satisfies AnalyticsHandlers;

export const assignmentHandlers = {
  // Client and project scope are both applied, so asking for ALL still gives no more than the
  // caller reaches. undefined conditions fall out of and().
  getModelDetailList: async ({ db, caller, body }) => {
    const rows = await db
      .select({
        modelDetailId: modelAssignment.id,
        modelId: analyticsModel.id,
        modelName: analyticsModel.name,
        active: modelAssignment.active,
        projectId: project.id,
        projectName: project.name,
        clientId: client.id,
        clientName: client.name,
        modelDescription: analyticsModel.description,
      })
      .from(modelAssignment)
      .innerJoin(analyticsModel, eq(analyticsModel.id, modelAssignment.modelId))
      .innerJoin(project, eq(project.id, modelAssignment.projectId))
      .innerJoin(client, eq(client.id, modelAssignment.clientId))
      .where(
        and(
          eq(client.id, clientScope(caller, body.clientId)),
          inArray(project.id, await projectScope(db, caller)),
          body.modelDetailId === ALL ? undefined : eq(modelAssignment.id, body.modelDetailId),
          activeFilter(modelAssignment, body.active),
        ),
      )
      .orderBy(asc(modelAssignment.id));
    return { modelDetailsList: rows.map((row) => ({ ...row, active: flag(row.active) })) };
  },
  saveModelDetail: async (call) => {
    const { db, body } = call;
    const { id: projectId } = await claimedProject(db, call.caller, body);
    // Project, model and assignment are checked one after the other, because an allowed project
    // does not make the sent model id an allowed one.
    await ownModel(call, body.modelId);
    const own = await ownToSave(call, modelAssignment, body.modelDetailId);
    // ALL is no project that could be stored, so the claimed one takes its place.
    const valuesOf = (sent: Pick<typeof body, "projectId" | "modelId">) => ({
      projectId: sent.projectId === ALL ? projectId : sent.projectId,
      modelId: sent.modelId,
    });
    // Assigning the same model to the same project again is answered with this message instead of
    // a database error.
    const saved = await unlessDuplicate(saveForm(db, modelAssignment, own, body, { valuesOf }), {
      message: "This model is assigned to this project already.",
    });
    return { modelDetailId: saved.id };
  },
  statusUpdateModelDetail: async (call) => {
    const own = await reachedRow(call, modelAssignment, call.body.modelDetailId);
    return switchOwn(call.db, modelAssignment, own, call.body.active);
  },
} satisfies AnalyticsHandlers;
