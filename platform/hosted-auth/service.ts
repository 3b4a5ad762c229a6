// The hosted sign-in service: the staff's accounts, passwords, second factors and sessions.
import { Hono } from "hono";
import type { Area } from "../core/platform.ts";
import { hostedAuthTables } from "../identity/tables.ts";
import { factorRoutes } from "./factors.ts";
import { newPasswordRoutes, type PasswordChosen, resetRequests } from "./password-reset.ts";
import { profileRoutes } from "./profiles.ts";
import { providerRoutes } from "./provider.ts";
import { answerRefusals, requireClientKey } from "./requests.ts";
import { endForgottenSessions } from "./sessions.ts";
import { emailQuestion, signInRoutes } from "./sign-in.ts";

export const hostedAuth = (passwordChosen: PasswordChosen): Area => ({
  name: "hosted-auth",
  tables: hostedAuthTables,
  tidyUp: endForgottenSessions,
  routes(app, platform) {
    // A separate Hono keeps the error answers and the client key check to the paths under
    // /hosted-auth.
    const service = new Hono();
    answerRefusals(service);
    // Hono runs handlers in the order of their registration, so this has to come before the routes
    // it guards.
    requireClientKey(service);
    signInRoutes(service, platform);
    factorRoutes(service, platform);
    providerRoutes(service, platform);
    profileRoutes(service, platform);
    newPasswordRoutes(service, platform, passwordChosen);
    // Mounting copies the routes that the service has at this moment. One that is added to it
    // later would never be reached.
    app.route("/hosted-auth", service);
    emailQuestion(app, platform);
    resetRequests(app, platform);
  },
});
