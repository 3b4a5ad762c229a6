/*
 * Checks how the site editors' requests turn answers into results, errors and words for the
 * reader, and how a picture is uploaded in two steps: a POST that asks for a signed address, then
 * a PUT of the file to it. Fetch is scripted by method, so one script can answer both steps.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json, lines, scriptFetch, status } from "../requests/fetch-fixture.ts";
import {
  patchSitePost,
  SITE_CONTENT_API,
  SiteContentError,
  siteContentErrorText,
  siteContentJson,
  uploadSiteMedia,
} from "./site-content.ts";

afterEach(() => vi.unstubAllGlobals());

/**
 * Turns a rejection into a value that can be inspected. A call that succeeds gives null, so an
 * expected refusal that doesn't come fails the checks on the error.
 */
const refusalOf = (asked: Promise<unknown>): Promise<unknown> =>
  asked.then(
    () => null,
    (error: unknown) => error,
  );

test("a success without JSON is no failure", async () => {
  scriptFetch(() => new Response(null, { status: 204 }));
  expect(await siteContentJson(`${SITE_CONTENT_API}/brand`)).toBeNull();
});

// A message in one language serves readers of both. A bare error code or a body that isn't JSON
// gives null, so that the caller can use words of its own.
test.each([
  [{ messageEn: "Too long", messageAr: "طويل" }, "Too long", "طويل"],
  [{ messageAr: "طويل" }, "طويل", "طويل"],
  [{ error: "bad_request" }, null, null],
  ["<html>", null, null],
])("the refusal %o is told in the reader's language if it can be", async (body, english, arabic) => {
  scriptFetch(() => (typeof body === "string" ? new Response(body, { status: 400 }) : json(body, 400)));
  const error = await refusalOf(patchSitePost("a?b", { titleEn: "" }));
  expect(error).toBeInstanceOf(SiteContentError);
  expect(error).toMatchObject({ status: 400, message: `PATCH ${SITE_CONTENT_API}/posts/a%3Fb → 400` });
  expect([siteContentErrorText(error, false), siteContentErrorText(error, true)]).toEqual([english, arabic]);
});

test("a picture is sent as the type that its address was made for", async () => {
  const url = "https://files.example/1?signature=s";
  // The signed type differs from the file's own image/png on purpose, to show which of the two the
  // PUT sends.
  const sent = scriptFetch(({ method }) =>
    method === "POST" ? json({ url, contentType: "image/webp", mediaId: "m1" }) : status(200),
  );
  const file = new Blob(["photo"], { type: "image/png" });
  const { mediaId, previewUrl } = await uploadSiteMedia(file);
  // The preview address keeps the file in memory until it is released, which is up to the caller.
  URL.revokeObjectURL(previewUrl);
  expect(mediaId).toBe("m1");
  expect(lines(sent)).toEqual([`POST ${SITE_CONTENT_API}/media/sign-upload`, `PUT ${url}`]);
  expect(JSON.parse(String(sent[0]?.init?.body))).toEqual({ contentType: "image/png", bytes: 5 });
  expect(sent[1]?.init).toMatchObject({ headers: { "content-type": "image/webp" }, body: file });
});

test("a file that is no picture is refused in the platform's words", async () => {
  const signed = { url: "https://files.example/1", contentType: "image/png", mediaId: "m1" };
  const words = { messageEn: "No picture", messageAr: "ليست صورة" };
  // Signing succeeds and only the PUT is refused, so the words must travel from its answer,
  // through the `cause` of the error, into the one thrown to the caller.
  scriptFetch(({ method }) => (method === "POST" ? json(signed) : json(words, 415)));
  const error = await refusalOf(uploadSiteMedia(new Blob(["text"], { type: "image/png" })));
  expect([siteContentErrorText(error, false), siteContentErrorText(error, true)]).toEqual([
    words.messageEn,
    words.messageAr,
  ]);
});
