import { type ComponentProps, createElement } from "react";
import { renderToString } from "react-dom/server";
import { expect, test } from "vitest";
import { Router } from "wouter";
import { LOGIN_COPY } from "./login-copy.ts";
import { PasswordForm } from "./PasswordForm.tsx";

const Page = (form: ComponentProps<typeof PasswordForm>) =>
  Router({ ssrPath: "/login", children: createElement(PasswordForm, form) });

function draw(patientsHref: string): string {
  const t = LOGIN_COPY.en;
  const form = { t, noAccess: false, patientsHref, nextPath: null, onSecondFactor() {} };
  return renderToString(createElement(Page, form));
}

test("drawn ahead of the browser, the form cannot be sent yet", () => {
  expect(draw("/portal/find")).toMatch(
    /<form data-hydrated="0">.*<button[^>]* type="submit"[^>]* disabled=""/,
  );
});

test("patients get a link to their way in, or a note when there is none", () => {
  expect(draw("/portal/find")).toMatch(/<a [^>]*data-login-patient="" href="\/portal\/find"/);
  expect(draw("")).toMatch(/<p [^>]*data-login-patient-note="">Not staff\? Patients sign in/);
});
