export { addFirstSegments } from "./segments";
