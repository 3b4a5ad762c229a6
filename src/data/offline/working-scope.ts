export { workingScope } from "./scope.ts";
