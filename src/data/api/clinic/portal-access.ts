// A patient's access to the portal, which staff give, renew and suspend.
import type { PortalCredentials, PortalUser } from "../../records/portal.ts";
import type { Id } from "../../records/session.ts";
import { orNull, plain } from "./method.ts";

export const portalAccessMethods = {
  /** Null when the patient has none. */
  getPortalUser: orNull<[patientId: Id], PortalUser>("GET", "/patients/{id}/portal"),
  issuePortalCredentials: plain<[patientId: Id], PortalCredentials>("POST", "/patients/{id}/portal"),
  resetPortalPassword: orNull<[patientId: Id], PortalCredentials>("POST", "/patients/{id}/portal/reset"),
  setPortalUserStatus: orNull<[patientId: Id, status: PortalUser["status"]], PortalUser>(
    "PATCH",
    "/patients/{id}/portal",
    { body: (_patientId, status) => ({ status }) },
  ),
};
