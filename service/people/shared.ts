export {
  addressTaken,
  changeAddress,
  confirmFirstAddress,
  hasTrustedAddress,
  noteProvedAddress,
} from "./address";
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
