export { UnderConstruction } from "./message-pages";
