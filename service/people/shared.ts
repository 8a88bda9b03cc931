export { addressTaken, changeAddress, changeProvedAddress, noteSignIn } from "./address";
export { mailInvitations } from "./credentials-mail";
export { validNames } from "./fields";
export {
  createMember,
  hasAdministrator,
  isCodeConflict,
  isNameConflict,
  isNameTaken,
  type NewMember,
  type UserTypeCode,
  userTypeIds,
} from "./members";
export { departmentChoices, isOpenToStrangers, superiorChoices } from "./pick-lists";
