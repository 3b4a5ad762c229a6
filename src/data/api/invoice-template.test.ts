/*
 * Runs the upload, status, removal and reference calls of the invoice template against scripted
 * answers. The upload tests follow its order: checks of the file before anything is sent, then the
 * refusals by status, then the result put together from the answer and the file. The last tests
 * hold the calls apart by how they fail: a removal resolves to false, while the others reject.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json, lines, scriptFetch, status } from "../requests/fetch-fixture.ts";
import {
  DOCX_TYPE,
  fetchInvoiceTemplateReference,
  InvoiceTemplateError,
  readInvoiceTemplate,
  removeInvoiceTemplate,
  uploadInvoiceTemplate,
} from "./invoice-template.ts";

const PATH = "/api/staff/invoice-template";
/**
 * Written out instead of imported, so a change of the real limit shows up here: 5,242,880 bytes
 * pass and one more fails.
 */
const MAX = 5 * 1024 * 1024;

afterEach(() => vi.unstubAllGlobals());

/**
 * The content is only zeros, which is enough because the upload looks at type, name and size and
 * never inside the file.
 */
const word = (name = "a.docx", type = DOCX_TYPE, bytes = 3) =>
  new File([new Uint8Array(bytes)], name, { type });
/**
 * Fails the way `fetch` does without a network, with a TypeError.
 */
const offline = () => {
  throw new TypeError("Failed to fetch");
};

test("the file goes as it is, under its name, and the clinic's answer completes what is known of it", async () => {
  // The answer names neither file nor size, so both must come from the file itself; the second
  // answer below has them, and then they win.
  const sent = scriptFetch(() => json({ ok: true }));
  const file = word("فاتورة & 1.docx");
  const stored = await uploadInvoiceTemplate(file);
  expect(stored).toMatchObject({ hasTemplate: true, filename: file.name, byteSize: 3 });
  // Only a full ISO time survives this round trip unchanged. A missing one would make
  // `toISOString` throw.
  expect(new Date(stored.updatedAt ?? "").toISOString()).toBe(stored.updatedAt);
  // The name holds a space and "&", which would cut the query short if it weren't encoded.
  expect(lines(sent)).toEqual([`POST ${PATH}?filename=${encodeURIComponent(file.name)}`]);
  // The very same File object, not a copy or a form around it.
  expect(sent[0]?.init?.body).toBe(file);
  expect(sent[0]?.headers.get("content-type")).toBe(DOCX_TYPE);
  scriptFetch(() => json({ ok: true, filename: "b.docx", byteSize: 4 }));
  expect(await uploadInvoiceTemplate(file)).toMatchObject({ filename: "b.docx", byteSize: 4 });
});

// Either the ending, in any case of letters, or the type is enough. Exactly the limit passes; an
// empty file is refused with the code "size".
test.each([
  [word("A.DocX", ""), null],
  [word("a", DOCX_TYPE), null],
  [word("a.docx", "", MAX), null],
  [word("a.doc", "application/msword"), "type"],
  [word("a.docx", "", MAX + 1), "size"],
  [word("a.docx", "", 0), "size"],
])("only a Word file of the right size is sent (%#)", async (file, code) => {
  const sent = scriptFetch(() => json({ ok: true }));
  const failure = await uploadInvoiceTemplate(file).then(
    () => null,
    (error) => error.code,
  );
  // A file refused for its type or size must not cause any request.
  expect([failure, sent.length]).toEqual([code, code ? 0 : 1]);
});

// The last two rows have a status of success, yet without `ok: true` in the body they count as
// failed uploads.
test.each([
  [() => status(403), "denied", "not an editor"],
  [() => status(413), "upload", "upload → 413"],
  [() => status(422), "invalid", "not a valid template"],
  [() => status(500), "upload", "upload → 500"],
  [() => status(200), "upload", "upload → 200"],
  [() => json({ ok: false }), "upload", "upload → 200"],
])("an answer that isn't a success says why (%#)", async (answer, code, message) => {
  scriptFetch(answer);
  const failure = await uploadInvoiceTemplate(word()).catch((error) => error);
  expect(failure).toBeInstanceOf(InvoiceTemplateError);
  expect(failure).toMatchObject({ code, message });
});

test("without a network an upload and the reference fail as every request does, a removal is not done", async () => {
  scriptFetch(offline);
  await expect(uploadInvoiceTemplate(word())).rejects.toMatchObject({ name: "ApiNetworkError" });
  await expect(fetchInvoiceTemplateReference()).rejects.toMatchObject({ name: "ApiNetworkError" });
  // No network, a 404 and a refusal all read the same here: not removed.
  expect(await removeInvoiceTemplate()).toBe(false);
  scriptFetch(() => status(404));
  await expect(fetchInvoiceTemplateReference()).rejects.toMatchObject({ message: "reference → 404" });
  expect(await removeInvoiceTemplate()).toBe(false);
  scriptFetch(() => status(200));
  expect(await removeInvoiceTemplate()).toBe(true);
});

test("the status is never cached, and without a sound answer it isn't known", async () => {
  const known = { hasTemplate: true, filename: null, byteSize: 1, updatedAt: null };
  const sent = scriptFetch(() => json(known));
  expect(await readInvoiceTemplate()).toEqual(known);
  expect(sent[0]?.init).toMatchObject({ cache: "no-store" });
  // No network, a refusal, a success without a body, and a `hasTemplate` that is text instead of a
  // boolean: each must reject, not pass for "no template".
  for (const answer of [offline, () => status(403), () => status(200), () => json({ hasTemplate: "yes" })]) {
    scriptFetch(answer);
    await expect(readInvoiceTemplate()).rejects.toThrow();
  }
});
