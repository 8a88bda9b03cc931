export {
  createMember,
  isNameConflict,
  isNameTaken,
  type NewMember,
  type UserTypeCode,
  userTypeIds,
} from "./members";
