/*
 * Runs the photo functions against a scripted server instead of a network. The stubbed `fetch`
 * works out which step a request belongs to, notes it in `steps`, and answers with whatever
 * `answers` holds for that step. A test replaces one answer to make that step fail, then checks
 * the result and how far the sequence got. `beforeEach` renews both variables, so a replaced
 * answer doesn't reach the next test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ScriptedUpload, withoutName } from "../../../data/requests/fetch-fixture.ts";
import type { StaffContext } from "../staff-context.tsx";
import { AvatarUploadError, removeAvatarPhoto, uploadAvatarPhoto, uploadPhoto } from "./change-own-photo.ts";
import { fetchAvatarUrl } from "./own-photo.ts";

/**
 * The stub recognises the upload by this exact address, and the leak test searches for the word in
 * its query.
 */
const SIGNED = "https://files.example/own?signature=secret";
/**
 * 8 × 1024 × 1024 = 8,388,608 bytes. It has to agree with `STAFF_PHOTO_MAX_BYTES`, because the
 * tests expect this size to pass and one byte more to be refused.
 */
const LIMIT = 8 * 1024 * 1024;

type Step = "sign" | "put" | "commit";
/**
 * Functions rather than ready responses: a body can be read only once, so each request needs a
 * fresh one, and a function can also throw as a lost connection does.
 */
let answers: Record<Step, () => Response>;
let steps: string[];
/**
 * The spy lasts for the whole file. `mockClear` after each test empties its calls but keeps it
 * silent.
 */
const log = vi.spyOn(console, "error").mockImplementation(() => {});

beforeEach(() => {
  steps = [];
  answers = {
    sign: () => Response.json({ url: SIGNED, key: "k1" }),
    put: () => new Response(),
    commit: () => Response.json({ url: "/api/staff/avatar/k1" }),
  };
  vi.stubGlobal("fetch", async (address: string, options: RequestInit) => {
    const { method, body, headers } = withoutName(address, options).init;
    // Whatever is neither the signed address nor a POST counts as "commit". That includes the GET
    // that reads the photo and the DELETE that removes it, which the last test relies on.
    const step = address === SIGNED ? "put" : method === "POST" ? "sign" : "commit";
    const sent = body instanceof File ? `${body.size} bytes` : body;
    steps.push(`${step} ${sent} ${new Headers(headers).get("content-type")}`);
    return answers[step]();
  });
  vi.stubGlobal("XMLHttpRequest", ScriptedUpload);
});

afterEach(() => {
  vi.unstubAllGlobals();
  log.mockClear();
});

const photo = (size: number, type = "image/png") => new File([new Uint8Array(size)], "me", { type });

test("a photo is uploaded to the signed address and then confirmed to the server", async () => {
  expect(await uploadAvatarPhoto(photo(LIMIT))).toBe("/api/staff/avatar/k1");
  expect(steps).toEqual([
    `sign {"contentType":"image/png","bytes":${LIMIT}} application/json`,
    `put ${LIMIT} bytes image/png`,
    `commit {"key":"k1"} application/json`,
  ]);
  // A 204 has no body, so reading it as JSON fails and the address becomes null. The upload still
  // counts as done.
  answers.commit = () => new Response(null, { status: 204 });
  expect(await uploadAvatarPhoto(photo(1))).toBeNull();
});

// Each file breaks one rule only: the GIF has an allowed size, and the other two are PNGs just
// outside the range, at 0 and 8,388,609 bytes.
test.each([
  ["type", photo(5, "image/gif")],
  ["size", photo(0)],
  ["size", photo(LIMIT + 1)],
])("no request is made for a photo of the wrong %s", async (code, file) => {
  await expect(uploadAvatarPhoto(file)).rejects.toMatchObject({ code });
  expect(steps).toEqual([]);
});

const refused = () => new Response(null, { status: 500 });
// The second row is a successful answer without `key`. It must stop the upload as well, which is
// why its message carries status 200.
test.each<[Step, () => Response, string]>([
  ["sign", refused, "sign → 500"],
  ["sign", () => Response.json({ url: SIGNED }), "sign → 200"],
  ["put", refused, "PUT → 500"],
  ["commit", refused, "commit → 500"],
])("the upload stops at the first step that fails: %s", async (step, answer, message) => {
  answers[step] = answer;
  await expect(uploadAvatarPhoto(photo(1))).rejects.toEqual(new AvatarUploadError("upload", message));
  // The last request noted is the failed step, so nothing was sent after it.
  expect(steps.at(-1)).toMatch(`${step} `);
});

test.each([
  ["en", "This can’t be opened."],
  ["ar", "تعذّر فتحه."],
] as const)(
  "whoever picks a photo that can't be opened reads that, and not to try again: %s",
  async (lang, words) => {
    const refusal = { messageEn: "This can’t be opened.", messageAr: "تعذّر فتحه." };
    // The refusal carries its words in both languages. They travel as the error's `cause`, and
    // `uploadPhoto` prefers them to the general `photoFailed` text.
    answers.put = () => Response.json(refusal, { status: 415 });
    const showFailure = vi.fn();
    const staff = { lang, t: { photoFailed: "Try again." }, showFailure } as unknown as StaffContext;
    await uploadPhoto(photo(1))(staff, () => {});
    expect(showFailure).toHaveBeenCalledExactlyOnceWith(words);
  },
);

test("the signed address, which lets anybody write, is in no log and no error", async () => {
  answers.put = () => {
    // The address is put into the thrown message on purpose, because `transfer` copies an error's
    // message into both the log and the new error.
    throw new TypeError(`Failed to fetch ${SIGNED}`);
  };
  const error = await uploadAvatarPhoto(photo(1)).catch((thrown) => thrown);
  expect(error).toMatchObject({ code: "upload", message: expect.stringContaining("PUT threw") });
  expect(log).toHaveBeenCalledOnce();
  expect(`${error} ${error.cause} ${log.mock.calls}`).not.toContain("secret");
});

test("a failure to read the photo gives null, and a failure to remove it gives false", async () => {
  expect(await fetchAvatarUrl()).toBe("/api/staff/avatar/k1");
  expect(await removeAvatarPhoto()).toBe(true);
  const offline = () => {
    throw new TypeError("Failed to fetch");
  };
  for (const answer of [refused, offline]) {
    // The same answer serves the read and the removal. `refused` covers a response that isn't ok,
    // `offline` a request that throws.
    answers.commit = answer;
    expect(await fetchAvatarUrl()).toBeNull();
    expect(await removeAvatarPhoto()).toBe(false);
  }
});
