export { mapsLogin } from "./demo/organisation";
