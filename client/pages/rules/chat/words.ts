/*
 * Holds what the chat rule screens share: the row types taken from the service contract, the
 * message texts, and the two queries for categories and terms. Both queries build their request on
 * listContext, so a change there reaches every list that uses it.
 */
import { operationFailed } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import { contextAsTexts, requestContext } from "../../../common/signed-in/user";
import { chatRoot, type RowOf } from "../common";

export type Kind = "Subject" | "Action";
export type Category = RowOf<typeof chatRoot, "loadCategories", "categories">;
export type Term = RowOf<typeof chatRoot, "loadSubjectAction", "subjectActions">;

/**
 * Saves send the kind as a digit, "1" for a subject and "0" for an action, while useTerms sends
 * the word itself as flag.
 */
export const digitOf = (kind: Kind) => (kind === "Subject" ? "1" : "0");

export const gridTexts = { empty: "No Records Found" };
export const texts = { failure: operationFailed("getCategoryList") };
export const statusTexts = { failure: operationFailed("statusChangeCategory") };

/** The lists take the client as a number and the rest as text. */
export const listContext = () => ({ ...contextAsTexts(), clientId: requestContext().clientId });

export const useCategories = () =>
  useService(chatRoot, "loadCategories", { categoryId: "-1", ...listContext() }, { texts });

/**
 * Categories have numeric ids, but the request takes them as text: category 12 goes out as "12".
 */
export const useTerms = (categoryId: number, flag: Kind) =>
  useService(
    chatRoot,
    "loadSubjectAction",
    { categoryId: String(categoryId), ...listContext(), flag },
    { texts },
  );
