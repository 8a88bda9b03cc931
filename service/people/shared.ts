export {
  changeAddress,
  confirmFirstAddress,
  hasTrustedAddress,
  isMailbox,
  noteProvedAddress,
} from "./address";
export {
  createMember,
  createMembers,
  hasAdministrator,
  isCodeConflict,
  isNameConflict,
  isNameTaken,
  type NewMember,
  type UserTypeCode,
  userTypeIds,
} from "./members";
export { departmentChoices, isOpenToStrangers, superiorChoices, userTypeChoices } from "./pick-lists";
