export { genderWords } from "./formats";
export { addFirstSegments } from "./segments";
