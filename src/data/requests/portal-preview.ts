// While the platform's operator looks at a patient's portal, this browser has a mark. As long as it is there, the platform
// answers the portal's pages with that patient's data, whoever sits here. So it goes with the operator's own session.

const MARK = "pp-impersonating";

export function isPreviewing(): boolean {
  try {
    return document.cookie.split("; ").includes(`${MARK}=1`);
  } catch {
    return false; // cookies are refused
  }
}

export function forgetPreview(): void {
  try {
    // biome-ignore lint/suspicious/noDocumentCookie: it must be gone before the page is left
    document.cookie = `${MARK}=; Max-Age=0; path=/`;
  } catch {
    // cookies are refused: there is none
  }
}

/** Whether this browser holds a staff session (`held-session.ts`, which is too large for the patients' first download). */
export const areStaffHere = (): boolean => /\bhosted-auth-token/.test(document.cookie);
