export { UnderConstruction } from "./stand-in";
