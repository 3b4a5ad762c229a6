/*
 * Renders the form to an HTML string, as a server would, and matches the markup. No effect runs
 * there, so the form stays in its state before hydration.
 */
import { type ComponentProps, createElement } from "react";
import { renderToString } from "react-dom/server";
import { expect, test } from "vitest";
import { Router } from "wouter";
import { LOGIN_COPY } from "./login-copy.ts";
import { PasswordForm } from "./PasswordForm.tsx";

/**
 * `ssrPath` gives the router a location, as there is no browser address to read.
 */
const Page = (form: ComponentProps<typeof PasswordForm>) =>
  Router({ ssrPath: "/login", children: createElement(PasswordForm, form) });

function draw(patientsHref: string): string {
  const t = LOGIN_COPY.en;
  const form = { t, reason: null, patientsHref, nextPath: null };
  return renderToString(createElement(Page, form));
}

test("the form can't be sent before the page's code runs", () => {
  expect(draw("/portal/find")).toMatch(
    /<form data-hydrated="0">.*<button[^>]* type="submit"[^>]* disabled=""/,
  );
});

// An empty address is what selects the note.
test("patients get a link to find their clinic, or a note when there is no such page", () => {
  expect(draw("/portal/find")).toMatch(/<a [^>]*data-login-patient="" href="\/portal\/find"/);
  expect(draw("")).toMatch(/<p [^>]*data-login-patient-note="">Not staff\? Patients sign in/);
});
