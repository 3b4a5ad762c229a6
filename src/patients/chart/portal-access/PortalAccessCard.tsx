// A patient's access to their app: staff issue it, hand over the username, and renew the sign-in.
import type { Id } from "../../../data/records/session.ts";

export const PortalAccessCard = (_props: { patientId: Id }) => null;
