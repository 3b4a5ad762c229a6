// For tests of the public site's editors: a platform that keeps what they send, as the real one does.
import type { ReactNode } from "react";
import { expect } from "vitest";
import { page } from "vitest/browser";
import { isSame } from "../../../data/is-same.ts";
import { type Sent, scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { UnsavedQuestion } from "./UnsavedQuestion.tsx";

type Stored = { id: string; sortOrder: number; [field: string]: unknown };

export type SiteFixture = {
  /** The lists by their paths, such as "/posts". */
  lists: Record<string, Stored[]>;
  /** Other answers, by method and path, such as "GET /brand": JSON, or a whole response. */
  answers: Record<string, (body: Record<string, unknown>) => unknown>;
  /** What was written: the method and path, and the body without `clientRef`. */
  writes: [request: string, body: Record<string, unknown>][];
  /** May answer in place of the platform, wait, or throw as a lost connection does. */
  trouble: (request: string, when: "before" | "after") => unknown;
};

const json = (body: unknown, status = 200) => Response.json(body, { status });

/** As the platform does, refuses a change that would replace something its writer hasn't seen. */
export function refusalOf(body: Record<string, unknown>, present: object): Response | null {
  const seen = Object.entries((body.seen ?? {}) as Record<string, unknown[]>);
  const isUnseen = seen.some(([field, known]) => {
    const there = present[field as never] ?? "";
    return ![body[field], ...known].some((value) => isSame(value ?? "", there));
  });
  return isUnseen ? json({ error: "changed_meanwhile", present }, 409) : null;
}

/** Everything that a new record has before somebody changes it. */
const NEW: Record<string, unknown> = {
  published: false,
  archived: false,
  siteVisible: true,
  consentConfirmed: false,
};

export function siteFixture(lists: SiteFixture["lists"] = {}): SiteFixture {
  const site: SiteFixture = { lists, answers: {}, writes: [], trouble: () => undefined };
  const made = new Map<unknown, Stored>();

  function answer(method: string, path: string, body: Record<string, unknown>): Response {
    const request = `${method} ${path}`;
    const own = site.answers[request];
    if (own) {
      const answered = own(body);
      return answered instanceof Response ? answered : json(answered);
    }
    const list = site.lists[path];
    if (method === "GET")
      return list ? json(list) : path.startsWith("/revisions") ? json({ revisions: [] }) : json({}, 404);
    const { clientRef, seen: _, ...fields } = body;
    if (method === "POST" && list) {
      const first = made.get(clientRef);
      if (first) return json(list.find(({ id }) => id === first.id));
      const record = { ...NEW, ...fields, id: `made-${list.length}`, sortOrder: list.length + 1 };
      list.push(record);
      if (clientRef) made.set(clientRef, record);
      return json(record);
    }
    const [, listPath = "", id = ""] = /^(.*)\/([^/]+)$/.exec(path) ?? [];
    const record: Stored | undefined = site.lists[listPath]?.find((one) => one.id === decodeURIComponent(id));
    if (!record) return json({ error: "not_found" }, 404);
    return refusalOf(body, record) ?? json(Object.assign(record, fields));
  }

  scriptFetch(async ({ method, url, init }: Sent) => {
    const path = url.replace("/api/staff/site-content", "");
    const request = `${method} ${path}`;
    const isJson = typeof init?.body === "string";
    const body = isJson ? JSON.parse(init?.body as string) : {};
    if (method !== "GET" && isJson) {
      const { clientRef: _, ...rest } = body;
      site.writes.push([request, rest]);
    }
    const before = await site.trouble(request, "before");
    if (before instanceof Response) return before;
    const answered = url.startsWith("/upload/") ? json({}) : answer(method, path, body);
    const after = await site.trouble(request, "after");
    return after instanceof Response ? after : answered;
  });

  let uploads = 0;
  site.answers["POST /media/sign-upload"] = ({ contentType }) => {
    uploads += 1;
    return { url: `/upload/${uploads}`, contentType, mediaId: `media-${uploads}` };
  };
  return site;
}

/** The screen with the question that it asks before an unsaved text goes. */
export const renderSite = (editor: ReactNode, given: Given = {}) =>
  renderStaff(<UnsavedQuestion>{editor}</UnsavedQuestion>, { session: { isSuperAdmin: true }, ...given });

export const picture = (name = "photo.png", type = "image/png") => new File(["picture"], name, { type });

/** The first button of this name, or the one with this number. */
export const button = (name: string, index = 0) => page.getByRole("button", { name, exact: true }).nth(index);

/** Waits until the text shows, such as a message about what was done. */
export const toast = (text: string | RegExp) =>
  expect.element(page.getByText(text, { exact: true }).last()).toBeVisible();

/** Whether the browser asks before the page is loaded again. */
export const doesReloadAsk = () => !dispatchEvent(new Event("beforeunload", { cancelable: true }));
