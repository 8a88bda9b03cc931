/*
 * Loads the two lists a report chooses from, through one shared request, and hands each loader to
 * useAnswer. The loaders stand outside the hook, so every render passes the same functions.
 */
import type { Request } from "../../../../contract/subjects";
import { callRestWebService } from "../../../common/request";
import { unlessDenied, useAnswer } from "../../../common/request/attempts";
import { requestContext } from "../../../common/signed-in/user";

const request = async <N extends "loadCategoriesList" | "loadIncidentLocationList">(name: N) =>
  unlessDenied(
    await callRestWebService("restVoxtrelWsUrl", name, requestContext() as Request<"restVoxtrelWsUrl", N>, {
      onLoss: "stay",
    }),
  );

/**
 * A missing category list becomes an empty one, while missing locations stay undefined.
 */
const loadCategories = async () => (await request("loadCategoriesList")).categoryList ?? [];
const loadLocations = async () => (await request("loadIncidentLocationList")).incidentLocations;

/** What a report can be about, and where it can have happened. */
export const useLists = () => ({
  categories: useAnswer(loadCategories),
  locations: useAnswer(loadLocations),
});
