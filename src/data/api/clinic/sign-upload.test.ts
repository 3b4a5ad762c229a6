/*
 * Checks `signUpload` against scripted answers in place of a server: first the one success, then
 * each refusal and the exact text a person reads. The texts depend on the status and the content
 * type together, so most cases sit in one table. The later tests cover what the table can't show:
 * figures and causes taken from the body of a 507, the two languages read apart, and a successful
 * answer that still counts as a refusal.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json, scriptFetch, status } from "../../requests/fetch-fixture.ts";
import { wordsOf } from "../../requests/request-errors.ts";
import { signUpload } from "./sign-upload.ts";

// Takes back the globals stubbed through `vi`, so the script of one test can't answer the next.
afterEach(() => vi.unstubAllGlobals());

/**
 * Only the content type varies, because the words of a refusal are chosen by it and not by the
 * name or extension. `as const` keeps `lane` a literal instead of a plain string.
 */
const request = (contentType: string) =>
  ({ filename: "x", contentType, patientId: "p1", lane: "general", bytes: 9, ext: "x" }) as const;

test("one request gets the server's upload address", async () => {
  const target = { url: "https://files.example/1", key: "clinic/1", live: true };
  const sent = scriptFetch(() => json(target));
  expect(await signUpload(request("image/png"))).toEqual(target);
  expect(sent[0]?.url).toBe("/api/staff/media/sign-upload");
  expect(JSON.parse(String(sent[0]?.init?.body))).toEqual(request("image/png"));
});

// The sizes are the limits of each kind divided by 1024² and rounded. "text/odd" belongs to no
// known kind, so it falls to "other" with the label "File". 403 and 503 have no row among the
// refusals, so there the first error must come through unchanged.
test.each([
  [413, "image/jpeg", "JPEG over 20 MB · JPEG يتجاوز 20 ميغابايت"],
  [413, "video/mp4", "MP4 over 80 MB · MP4 يتجاوز 80 ميغابايت"],
  [413, "application/pdf", "Report over 10 MB · التقرير أكبر من 10 ميغابايت"],
  [413, "application/dicom", "DICOM over 80 MB · DICOM يتجاوز الحجم المسموح"],
  [413, "text/odd", "File is too large for this server · File أكبر من الحجم المسموح"],
  [415, "image/png", "PNG is not a format this server accepts · صيغة PNG غير مقبولة على هذا الخادم"],
  [415, "application/pdf", "Reports are not enabled on this server · التقارير غير مفعّلة على هذا الخادم"],
  [415, "application/dicom", "DICOM is not enabled on this server · DICOM غير مفعّل على هذا الخادم"],
  [415, "text/odd", "File is not a format this server accepts · صيغة File غير مقبولة على هذا الخادم"],
  // A server without storage refuses, instead of giving an address that stores nothing.
  [501, "image/jpeg", "JPEG is not enabled on this server · JPEG غير مفعّل على هذا الخادم"],
  [501, "video/webm", "WebM is not enabled on this server · WebM غير مفعّل على هذا الخادم"],
  [501, "application/pdf", "Reports are not enabled on this server · التقارير غير مفعّلة على هذا الخادم"],
  [501, "text/odd", "File is not enabled on this server · File غير مفعّل على هذا الخادم"],
  [507, "image/jpeg", "Storage full · التخزين ممتلئ"],
  [403, "image/jpeg", "/api/staff/media/sign-upload → 403"],
  [503, "image/jpeg", "/api/staff/media/sign-upload → 503"],
])("%d for %s reads: %s", async (code, contentType, message) => {
  const sent = scriptFetch(() => status(code));
  // An Error as the argument compares the whole message; a string would only have to be contained
  // in it.
  await expect(signUpload(request(contentType))).rejects.toThrow(new Error(message));
  // A 503 is asked a second time before it counts as failed; the other statuses must fail after
  // one request.
  expect(sent).toHaveLength(code === 503 ? 2 : 1);
});

test("when the storage is full, the error says how full", async () => {
  // These sizes count in units of 1e9, not 1024³: 10.5e9 reads "10.5" and 10e9 reads "10.0".
  scriptFetch(() => json({ usedBytes: 10.5e9, quotaBytes: 10e9 }, 507));
  await expect(signUpload(request("image/png"))).rejects.toThrow(
    new Error("Storage full · التخزين ممتلئ — 10.5 / 10.0 GB"),
  );
});

test("a full disk of the server isn't told as the clinic's full storage", async () => {
  // The same status as above, so only `error` in the body tells the two apart.
  scriptFetch(() => json({ error: "disk_full" }, 507));
  await expect(signUpload(request("image/png"))).rejects.toThrow(
    new Error("The server’s disk is full · قرص الخادم ممتلئ"),
  );
});

test("a refusal can be told in the reader's language alone", async () => {
  scriptFetch(() => json({ usedBytes: 10.5e9, quotaBytes: 10e9 }, 507));
  // Turns the rejection into a value. Had the call succeeded, `wordsOf` would get the target and
  // the comparison below would fail.
  const refusal = await signUpload(request("image/png")).catch((error) => error);
  // The joined message holds the sizes once, at its end, but each language alone must have them
  // too.
  expect(wordsOf(refusal)).toEqual({
    messageEn: "Storage full — 10.5 / 10.0 GB",
    messageAr: "التخزين ممتلئ — 10.5 / 10.0 GB",
  });
});

test("an address that stores nothing is a refusal", async () => {
  // `live: false` alone makes this a refusal, with the same words as a 501.
  scriptFetch(() => json({ url: "", key: "local/1", live: false }));
  await expect(signUpload(request("image/png"))).rejects.toThrow("PNG is not enabled on this server");
});
