// A patient's access to the portal, which staff give, renew and suspend, and what the patient sees there.
import type { PatientView, PortalCredentials, PortalUser } from "../../records/portal.ts";
import type { Id } from "../../records/session.ts";
import { orNull, plain } from "./method.ts";

export const portalAccessMethods = {
  getPatientView: plain<[patientId: Id], PatientView>("GET", "/patients/{id}/patient-view"),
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
