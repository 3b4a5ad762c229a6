/*
 * Renders the invoice template card in a real browser against scripted answers to `fetch`, and
 * checks what people read, which buttons they get and where the focus goes. `open` starts each
 * test with an answer per HTTP method, `choose` plays the file chooser, and the shared locators
 * read the status line and the alert. The later tests deal with answers that are lost, late or
 * refused, where the card must neither report a failure for a change that was made nor fall back
 * to an outdated state.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { DOCX_TYPE, NO_TEMPLATE } from "../../../data/api/invoice-template.ts";
import { json, lines, type Sent, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { InvoiceTemplateCard } from "./InvoiceTemplateCard.tsx";

const PATH = "/api/staff/invoice-template";
/**
 * `isSuperAdmin` is enough for the card to show the buttons that upload and remove.
 */
const OWNER: Given = { session: { isSuperAdmin: true } };
const OLD = { hasTemplate: true, filename: "old.docx", byteSize: 9, updatedAt: "2025-03-09T08:00:00.000Z" };
/**
 * Name and size must fit the file that `choose` makes: "new.docx" with the content "word", which
 * is 4 bytes. The card compares both to recognise its own upload when the answer was lost.
 */
const NEW = { ...OLD, filename: "new.docx", byteSize: 4 };

type Answers = Record<string, (sent: Sent) => Response | Promise<Response>>;

/** Opens the card. The answers are given by method. */
async function open(given: Given, answers: Answers = {}) {
  // A method without a scripted answer gets `NO_TEMPLATE`. A test that scripts only POST therefore
  // starts without a template.
  const sent = scriptFetch((request) => answers[request.method]?.(request) ?? json(NO_TEMPLATE));
  const view = await renderStaff(<InvoiceTemplateCard />, given);
  return { sent, view };
}

const button = (name: string) => page.getByRole("button", { name });
const line = page.getByRole("status").first();
const alert = page.getByRole("alert");
/**
 * Fails as `fetch` itself does when no response arrives: with a `TypeError` and no status.
 */
const lost = () => {
  throw new TypeError("Failed to fetch");
};

/**
 * Puts a file into the hidden input without the system's chooser. `input.files` accepts a
 * `FileList`, which a `DataTransfer` can supply. The event has to bubble, because React listens at
 * the root and not on the input.
 */
function choose(name = "new.docx", type = DOCX_TYPE) {
  const input = document.querySelector("[data-invoice-template-file]") as HTMLInputElement;
  const chosen = new DataTransfer();
  chosen.items.add(new File(["word"], name, { type }));
  input.files = chosen.files;
  input.dispatchEvent(new Event("change", { bubbles: true }));
}

test("the owner uploads a template, replaces it, and removes it without being asked again", async () => {
  // The role of a receptionist is added to show that the flag `isSuperAdmin` decides, whatever the
  // role.
  const { sent } = await open(
    { session: { isSuperAdmin: true, role: "receptionist" } },
    { POST: () => json({ ok: true }) },
  );
  await expect.element(line).toMatchTextContent("Using the built-in invoice layout");
  await expect.element(button("Remove")).not.toBeInTheDocument();
  await expect.element(button("Upload template")).toBeEnabled();
  choose();
  await expect.element(line).toMatchTextContent("Word files use your template · new.docx");
  await expect.element(button("Replace template")).toBeEnabled();
  choose();
  // The second file has the same name and size as the first, so the status line looks the same
  // afterwards. Counting the requests is what shows that the second upload took place.
  await expect.poll(() => lines(sent).filter((request) => request.startsWith("POST"))).toHaveLength(2);
  await button("Remove").click();
  await expect.element(line).toMatchTextContent("Using the built-in invoice layout");
  // The Remove button disappears together with the template, so the focus has to land on the
  // upload button.
  await expect.element(button("Upload template")).toHaveFocus();
  // One GET for the whole test: after a successful change the card shows the result it has in hand
  // and doesn't ask again.
  expect(lines(sent).filter((request) => request === `GET ${PATH}`)).toHaveLength(1);
});

test("who may not change the template sees it, and gets the reference", async () => {
  // Only the question about the template succeeds. The download of the reference, also a GET, gets
  // a 500.
  const { sent } = await open({ lang: "ar" }, { GET: ({ url }) => (url === PATH ? json(OLD) : status(500)) });
  await expect.element(line).toMatchTextContent("ملفات Word بقالبك · old.docx");
  await expect
    .element(page.getByRole("note"))
    .toMatchTextContent("يمكن لمالك العيادة أو مسؤول المحتوى المُعيَّن فقط تغيير قالب الفاتورة.");
  // The one button is the reference download. Upload and Remove are absent, not just disabled.
  expect(page.getByRole("button").elements()).toHaveLength(1);
  await button("تنزيل النموذج المرجعي").click();
  await expect.element(alert).toMatchTextContent("تعذّر تنزيل النموذج المرجعي — يرجى المحاولة مجدداً.");
  await expect.element(button("تنزيل النموذج المرجعي")).toHaveFocus();
  expect(lines(sent)).toContain(`GET ${PATH}/reference`);
});

// The words for 413 are not among the card's own faults; they come from the refusal itself and
// take precedence. After 507 the card shows its general words for a failed upload.
test.each([
  [422, "This file is not a valid template. Keep the {tags} from the reference and re-upload."],
  [413, "This is too large for the clinic’s server. Tell whoever runs it."],
  [403, "Only the clinic owner or an assigned content admin can change the template."],
  [507, "Could not upload — please try again."],
])("a refusal with %i is told in words, and the template stays", async (code, words) => {
  await open(OWNER, { GET: () => json(OLD), POST: () => status(code) });
  await expect.element(line).toMatchTextContent("old.docx");
  choose();
  await expect.element(alert).toMatchTextContent(words);
  await expect.element(line).toMatchTextContent("old.docx");
});

test.each([
  ["POST", lost, () => choose()],
  ["POST", () => status(502), () => choose()],
  ["DELETE", lost, () => button("Remove").click()],
] as const)(
  "a change whose %s was done without an answer is shown as done (%#)",
  async (method, answer, act) => {
    // Stands for what the clinic has stored. It starts with a template that differs from the new
    // one in name and size, so that a second reading can tell whether the change was made.
    let stored = OLD as typeof OLD | typeof NO_TEMPLATE;
    await open(OWNER, {
      GET: () => json(stored),
      [method]: () => {
        // The change is stored before the answer fails, so the card's next GET finds it done.
        stored = method === "POST" ? NEW : NO_TEMPLATE;
        return answer();
      },
    });
    await expect.element(line).toMatchTextContent("old.docx");
    await act();
    await expect
      .element(line)
      .toMatchTextContent(
        method === "POST" ? "Word files use your template · new.docx" : "Using the built-in invoice layout",
      );
    await expect.element(alert).not.toBeInTheDocument();
  },
);

test("a late answer to the first question doesn't hide the template that was uploaded meanwhile", async () => {
  const late = Promise.withResolvers<Response>();
  await open(OWNER, { GET: () => late.promise, POST: () => json({ ok: true }) });
  await expect.element(line).toMatchTextContent("Loading…");
  choose();
  await expect.element(line).toMatchTextContent("new.docx");
  const answer = json(NO_TEMPLATE);
  late.resolve(answer);
  // Waits until the late answer has been read. Checking the line earlier would pass even if that
  // answer were about to replace the uploaded template.
  await expect.poll(() => answer.bodyUsed).toBe(true);
  // The scripted POST would accept anything, so this refusal is made without the server. Its alert
  // also gives the late answer time to show up on the card if it were wrongly used.
  choose("letter.pdf", "application/pdf");
  await expect.element(alert).toMatchTextContent("Please choose a Word .docx file.");
  await expect.element(line).toMatchTextContent("new.docx");
});

test("an upload that fails after somebody has left the card is told all the same", async () => {
  const late = Promise.withResolvers<Response>();
  const { sent, view } = await open(OWNER, { POST: () => late.promise });
  await expect.element(button("Upload template")).toBeEnabled();
  choose();
  // The request has to be on its way before the card is taken down; otherwise there would be no
  // upload left to fail.
  await expect.poll(() => lines(sent).some((request) => request.startsWith("POST"))).toBe(true);
  // Takes the card off the page. The alert that follows comes from the staff workspace's failure
  // message, as the card has no place for it any more.
  await view.show(null);
  late.resolve(status(422));
  await expect.element(alert).toMatchTextContent("This file is not a valid template.");
});

test("a template that can't be read isn't called missing, and is there at the next attempt", async () => {
  // A variable, so that the same scripted GET fails at first and succeeds when Retry is pressed.
  let answer = () => status(500);
  await open(OWNER, { GET: () => answer() });
  await expect.element(alert).toMatchTextContent("could not be read");
  expect(page.getByText("Using the built-in invoice layout").query()).toBeNull();
  answer = () => json(OLD);
  await button("Retry").click();
  await expect.element(line).toMatchTextContent("Word files use your template · old.docx");
});
