/*
 * Declares the request and answer shapes for keeping models and for assigning them to projects.
 * One page group saves models, switches their status and uploads their files; the other lists
 * models and maintains the assignments, which have ids of their own.
 */
import { Type } from "@sinclair/typebox";
import { endpoint, FileContent, Flag, formEndpoint, Id, list, Text } from "../endpoint";
import { ActiveFilter, context } from "../fields";
import { Name } from "./fields";

const editsModels = { pages: ["custom-model"] } as const;
const assignsModels = { pages: ["custommodelassignment"] } as const;
/**
 * Serves both the save request and the listed rows, so a changed limit or field affects both. The
 * save adds `clientId`, the lists add `createdOn`.
 */
const model = {
  modelId: Id,
  /** The module. */
  managerId: Id,
  managerName: Text(),
  modelName: Name,
  modelFilePath: Text(),
  modelFileName: Text(),
  srcPath: Text(),
  targetPath: Text(),
  lang: Text(),
  active: Flag,
  modelDescription: Text(2000),
  userId: Id,
};
/**
 * One shape for `loadManagers` and `getModelList`, so that rows from either can be read alike.
 */
const modelLists = list(Type.Object({ ...model, createdOn: Text() }));

/**
 * An upload names its model by `modelId`, so a new model is saved first and the id from that
 * answer is used. Its body limit is 15 * 1024 * 1024 = 15,728,640 bytes, and the other fields
 * count towards it. Likewise `saveModelDetail` answers the `modelDetailId` that
 * `statusUpdateModelDetail` takes.
 */
export const modelEndpoints = {
  /** On this root it answers models, not modules. */
  loadManagers: endpoint(editsModels, { ...context, managerId: Id }, { modelLists }),
  getModelList: endpoint(assignsModels, { ...context, active: ActiveFilter }, { modelLists }),
  /** `updateRecordCount` is the id of the saved model. */
  saveOrUpdate: formEndpoint(
    editsModels,
    { ...context, model: Type.Object({ ...model, clientId: Id }) },
    { updateRecordCount: Id },
  ),
  /** The one status request that carries the wanted flag. */
  activeDeactive: endpoint(
    editsModels,
    { ...context, modelId: Id, activeStatusValue: Flag },
    { updateRecordStatus: Type.Boolean() },
  ),
  uploadModelRelatedFiles: endpoint(
    editsModels,
    { ...context, byteData: FileContent, fileName: Text(), modelId: Id },
    { fileUploadStatus: Text() },
    { bodyLimit: 15 * 1024 * 1024 },
  ),
  getModelDetailList: endpoint(
    assignsModels,
    { ...context, modelDetailId: Id, active: ActiveFilter },
    {
      modelDetailsList: list(
        Type.Object({
          modelDetailId: Id,
          modelId: Id,
          modelName: Text(),
          active: Flag,
          projectId: Id,
          projectName: Text(),
          clientId: Id,
          clientName: Text(),
          modelDescription: Text(),
        }),
      ),
    },
  ),
  /** `clientId` and `projectId` are the chosen ones. */
  saveModelDetail: formEndpoint(
    assignsModels,
    { ...context, modelDetailId: Id, modelId: Id },
    { modelDetailId: Id },
  ),
  statusUpdateModelDetail: endpoint(assignsModels, { modelDetailId: Id, active: Flag }, {}),
};
