// The hosted sign-in service: the staff's accounts, passwords, second factors and sessions.
import type { Area } from "../core/platform.ts";
import { hostedAuthTables } from "./tables.ts";

export const hostedAuth: Area = {
  name: "hosted-auth",
  tables: hostedAuthTables,
};
