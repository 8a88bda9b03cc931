export { addressTaken, changeContacts } from "./address";
export { mailCredentials, whereToLook } from "./credentials-mail";
export { validNames } from "./fields";
export { lockRights } from "./last-administrator";
export { isAt } from "./list";
export { isNamed, isUnused, lockAddresses, matchPerson } from "./matching";
export {
  createMember,
  hasAdministrator,
  isCodeConflict,
  isNameConflict,
  type NewMember,
  type UserTypeCode,
  userTypeIds,
  wholeName,
} from "./members";
export { restorePages } from "./menus";
export { departmentChoices, isOpenToStrangers, superiorChoices } from "./pick-lists";
export { takePosition, userTypeCodeOf } from "./position";
export { accountFor, accountOfOther, ownAccount } from "./ways-in";
