// A portal page for tests, around it the clinic and the patient as the platform would answer.
import { vi } from "vitest";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import type { ClinicBrand, PortalUser } from "../../data/records/portal.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { json, type Sent, scriptFetch, status } from "../../data/requests/fetch-fixture.ts";
import { dropHeldSession } from "../../data/requests/held-session.ts";
import { usePortal } from "../portal-context.ts";
import { PortalProvider } from "./PortalProvider.tsx";

export const BRAND: ClinicBrand = {
  nameAr: "عيادة النخلة",
  nameEn: "Nakhla Clinic",
  initials: "N",
  palette: "emerald",
  brandGrade: null,
  phone: "07005550100",
};
export const SARA: PortalUser = { id: "u1", patientId: "p1", username: "sara101", status: "active" };

export const lose = () => Promise.reject(new TypeError("network error"));

type Answers = Record<string, (sent: Sent) => Response | Promise<Response>>;

/** By method and path. All others are refused with 404. */
export const answerPortal = (answers: Answers = {}) => {
  const all: Answers = {
    "GET /api/site/brand": () => json(BRAND),
    "GET /api/portal/me": () => status(401),
    ...answers,
  };
  return scriptFetch((sent) => (all[`${sent.method} ${sent.url}`] ?? (() => status(404)))(sent));
};

/** What the page inside the provider was last given. */
export const given: { portal?: ReturnType<typeof usePortal> } = {};

function Page() {
  given.portal = usePortal();
  return (
    <main>{given.portal.sessionUser ? `visits of ${given.portal.sessionUser.username}` : "nobody"}</main>
  );
}

type Props = Parameters<typeof PortalProvider>[0] & { path?: string };

export async function openPortal({ children = <Page />, path = "/portal", ...props }: Props = {}) {
  const { hook, history } = memoryLocation({ path, record: true });
  const screen = await render(
    <Router hook={hook}>
      <PortalProvider {...props}>{children}</PortalProvider>
    </Router>,
  );
  return { ...screen, history };
}

export function forgetDevice(): void {
  vi.unstubAllGlobals();
  localStorage.clear();
  dropHeldSession(documentCookies); // and with it an operator's look at the portal
  // biome-ignore lint/suspicious/noDocumentCookie: as the provider reads it
  document.cookie = "tvr_lang=; Max-Age=0; path=/";
}
