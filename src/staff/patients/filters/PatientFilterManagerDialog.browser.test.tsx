/*
 * Runs the whole dialog in a real browser against a small clinic server kept in memory.
 * `openDialog` answers reads from a `clinic` object and applies each change to it, unless the
 * test's own `answer` refuses or delays the change first. Tests press what staff would press, then
 * compare the rows on the screen with the requests from `changes()`. They play a colleague by
 * assigning to `clinic` between two steps, which the dialog notices only with its next request. A
 * failed write is repeated once by the dialog itself, so one refused press counts as two requests.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { cleanup } from "vitest-browser-react";
import type { EditedSection } from "../../../data/clinic-data/patient-filters.ts";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { FilterSection, PatientFilter } from "../../../data/records/patients.ts";
import { json, type Sent, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { DEFAULT_FILTER_SECTIONS } from "../../../data/tables/filter-sections.ts";
import { reloadScreen } from "../../workspace/reads/use-read.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { PatientFilterManagerDialog } from "./PatientFilterManagerDialog.tsx";
import { usePatientFilters } from "./use-patient-filters.ts";

beforeEach(forgetPageMemory);
// The screen is unmounted first, so that nothing of it is still running when the stubbed globals
// are put back.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

const ORTHO: FilterSection = { key: "ortho", label: "Orthodontics", labelAr: "تقويم" };
/**
 * The sort order is the character code of the id, so filters stand in alphabetical order: a is 97,
 * b is 98, z is 122.
 */
const filter = (id: string, sectionKey: string | null = null): PatientFilter => ({
  ...{ id, label: `Filter ${id}`, keywords: [id], sectionKey, sortOrder: id.charCodeAt(0) },
});

/**
 * The hook needs a component to run in. It lives and ends with the dialog here, so closing the
 * dialog also unmounts whatever the hook holds.
 */
const Screen = ({ onClose }: { onClose: () => void }) => (
  <PatientFilterManagerDialog pf={usePatientFilters()} onClose={onClose} />
);

/**
 * One filter for each case of a section: a has a known one, b has a key that no section carries,
 * and c has none.
 */
const CLINIC = {
  filters: [filter("a", "ortho"), filter("b", "gone"), filter("c")],
  sections: [ORTHO],
  migrationPending: false,
};

/** The dialog over a screen, and what it asks for besides the list. `answer` may refuse or delay. */
async function openDialog(
  given: Partial<typeof CLINIC> = {},
  answer: (sent: Sent) => unknown = () => undefined,
) {
  // A copy for each test. The server below replaces the arrays in it and never changes them in
  // place, so `CLINIC` stays as it is for the next test.
  const clinic = { ...CLINIC, ...given };
  const sent = scriptFetch(async (request) => {
    if (request.method === "GET") return json(clinic);
    // Runs before the change is applied. A pending promise therefore holds back both the reply and
    // the change, a `Response` replaces them, and anything else lets the change go through.
    const refusal = await answer(request);
    if (refusal instanceof Response) return refusal;
    // A deletion has no body, so it is read as an empty object and falls through to the part that
    // looks up an id.
    const { order, sections, ...fields } = JSON.parse(String(request.init?.body ?? "{}"));
    if (sections) {
      // The spread comes last, so a section that already has a key keeps it. A new one gets its
      // label as the key.
      clinic.sections = sections.map((section: EditedSection) => ({ key: section.label, ...section }));
      return json({ sections: clinic.sections });
    }
    if (order) {
      // Only `sortOrder` changes, and the array stays as it was. For the order a, c, b the filter
      // b gets 2.
      const placed = (one: PatientFilter) => ({ ...one, sortOrder: order.indexOf(one.id) });
      clinic.filters = clinic.filters.map(placed);
      return json({ ok: true, failed: [] });
    }
    // `patient-filters/b` gives b. The address for a new filter has nothing after the name, so the
    // new one is called z.
    const id = request.url.split("patient-filters/")[1] ?? "z";
    const known = clinic.filters.find((one) => one.id === id);
    // This is what the dialog meets when a colleague has already deleted the filter.
    if (!known && request.method !== "POST") return status(404);
    clinic.filters = clinic.filters.filter((one) => one !== known);
    if (request.method === "DELETE") return status(200);
    // The changed filter goes to the end of the array, which is why the reply can take the last
    // one. Fields that were not sent keep their old value.
    clinic.filters = [...clinic.filters, { ...(known ?? filter(id)), ...fields }];
    return json({ filter: clinic.filters.at(-1) });
  });
  const onClose = vi.fn();
  const view = await renderStaff(<Screen onClose={onClose} />);
  // This button appears only once the list has been read, so tests start with the rows in place.
  await expect.element(page.getByRole("button", { name: "New filter" })).toBeVisible();
  // A function, because `sent` grows during the test. Reads are left out, and a request without a
  // body is listed with `null`.
  const changes = () =>
    sent
      .filter(({ method }) => method !== "GET")
      .map(({ method, url, init }) => [
        `${method} ${url.replace("/api/staff/", "")}`,
        JSON.parse(String(init?.body ?? "null")),
      ]);
  // `clinic` is the very object the server reads from, so assigning to its fields changes the next
  // reply.
  return { clinic, changes, onClose, close: () => view.show(null) };
}

/**
 * Exact, because “Save” would otherwise also match “Save sections”.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
const field = (name: string) => page.getByRole("textbox", { name, exact: true });
/**
 * A row that shows its form or its question has no such name, so it is missing from this list
 * although it is still on the screen.
 */
const rows = () =>
  [...document.querySelectorAll("[data-role=pf-row] strong[dir]")].map((one) => one.textContent);
const all = (marks: string) => [...document.querySelectorAll<HTMLElement>(marks)];

test("a new filter is sent once, and a refusal keeps what was typed", async () => {
  const first = Promise.withResolvers<Response>();
  // The first two requests share one promise and so fail together once it is resolved. The third
  // goes through.
  const { changes } = await openDialog({ filters: [] }, ({ before }) => (before < 2 ? first.promise : null));
  await expect.element(page.getByText("No filters yet — add the first one below.")).toBeVisible();
  await button("New filter").click();
  await expect.element(field("Filter name")).toHaveFocus();
  await userEvent.keyboard("  Braces ");
  const words = page.getByPlaceholder("e.g. braces");
  await expect.element(button("Save")).toBeDisabled();
  await words.fill("Braces");
  // The second word differs only in spaces and capitals. It must not become a second chip:
  // “Braces” is removed below, and just “wire” may be sent.
  await userEvent.keyboard("{Enter} braces {Enter}");
  await expect.element(words).toHaveValue("");
  await words.fill("wire");
  await button("Add").click();
  await button("Remove keyword: Braces").click();
  // Typed but never added, so it must not turn up among the keywords that are sent.
  await words.fill("left over");
  await page.getByRole("combobox").selectOptions("Orthodontics");
  await field("Filter name").click();
  // Enter twice in the name field submits twice, but only the first may send anything while the
  // request is pending.
  await userEvent.keyboard("{Enter}{Enter}");
  await expect.element(button("Saving…")).toHaveAttribute("aria-disabled", "true");
  first.resolve(status(500));
  await expect.element(page.getByRole("alert")).toMatchTextContent("it is saved only once");
  await expect.element(field("Filter name")).toHaveValue("  Braces ");
  // Taken whole, with its `clientRef`, so that the last comparison proves that all three requests
  // carry the same reference.
  const [wish] = changes();
  const body = { label: "Braces", keywords: ["wire"], sectionKey: "ortho", clientRef: expect.any(String) };
  // It was sent again by itself before people were told.
  expect(changes()).toEqual(Array(2).fill(["POST patient-filters", body]));

  await button("Save").click();
  await expect.poll(rows).toEqual(["Braces"]);
  await expect.element(button("New filter")).toHaveFocus();
  // The same reference, in case the first request has arrived after all.
  expect(changes()).toEqual([wish, wish, wish]);
});

// The server stores the filter and then answers 502. Reading the list again brings up the new row,
// which pushes the form down, and the alert must still be in view below twelve filters or more.
test("a failure stays in view when the filter appears in the list all the same", async () => {
  const { clinic } = await openDialog({ filters: [..."abcdefghijkl"].map((id) => filter(id)) }, () => {
    clinic.filters = [...clinic.filters, filter("z")];
    return status(502);
  });
  await button("New filter").click();
  await field("Filter name").fill("Filter z");
  await page.getByPlaceholder("e.g. braces").fill("z");
  await button("Add").click();
  await button("Save").click();
  await expect.poll(rows).toContain("Filter z");
  await expect.element(page.getByRole("alert")).toBeInViewport({ ratio: 0.9 });
});

// The second value is what the section picker holds for Filter b. It keeps the unknown key “gone”,
// and it is `null` where there is no picker. In neither case may `sectionKey` be sent along with
// the new name.
test.each([
  [false, "gone"],
  [true, null],
])(
  "only what was changed in a filter is sent (without a section picker: %s)",
  async (migrationPending, chosen) => {
    const { changes } = await openDialog({ migrationPending });
    const badges = all("[data-role=pf-row-section]").map((one) => one.textContent);
    expect(badges).toEqual(migrationPending ? [] : ["Orthodontics", "Other", "Other"]);
    expect(all("[data-pf-sections-open]")).toHaveLength(migrationPending ? 0 : 1);
    await button("Edit Filter b").click();
    const picker = document.querySelector<HTMLSelectElement>("[data-pf-section-select]");
    expect(picker?.value ?? null).toBe(chosen);
    await field("Filter name").fill("Bridges");
    await button("Save").click();
    await expect.poll(rows).toContain("Bridges");
    expect(changes()).toEqual([["PATCH patient-filters/b", { label: "Bridges" }]]);
  },
);

test.each([
  ["Edit Filter b", "Save", "it is saved only once"],
  ["Delete Filter b", "Yes, delete", "Not deleted"],
])("when the dialog is closed after “%s”, a failure is told all the same", async (open, save, text) => {
  const answer = Promise.withResolvers<Response>();
  const { changes, close } = await openDialog({}, () => answer.promise);
  await button(open).click();
  await button(save).click();
  // Waits until the request is under way. Closing earlier could end the dialog before anything was
  // sent.
  await expect.poll(changes).toHaveLength(1);
  await close();
  answer.resolve(status(500));
  await expect.element(page.getByRole("alert")).toMatchTextContent(text);
});

test("a row moves at once, and the keyboard can go on moving it", async () => {
  const order = Promise.withResolvers<void>();
  const { changes } = await openDialog({}, () => order.promise);
  // The up button of the third row, Filter c. Rows are keyed by id, so this stays the same element
  // while the row travels.
  const [, , up] = all("[data-pf-up]");
  up?.focus();
  // The second press comes while the first order is still being saved and is ignored. Otherwise c
  // would already be at the top.
  await userEvent.keyboard("{Enter}{Enter}");
  expect(rows()).toEqual(["Filter a", "Filter c", "Filter b"]);
  order.resolve();
  // The button takes presses again only when the order has been saved.
  await expect.poll(() => up?.ariaDisabled).toBe("false");
  await userEvent.keyboard("{Enter}");
  await expect.poll(rows).toEqual(["Filter c", "Filter a", "Filter b"]);
  // At the top the row keeps the focus, and a press too many doesn't undo the move.
  await expect.poll(() => document.activeElement).toBe(up);
  await userEvent.keyboard("{Enter}");
  expect(rows()).toEqual(["Filter c", "Filter a", "Filter b"]);
  // Each request holds the complete order, and there are two for four presses: one was ignored
  // while busy, one at the top.
  expect(changes().map(([, body]) => body.order.join(""))).toEqual(["acb", "cab"]);
});

test("an order that can't be saved is taken back, and a message says so until it is dismissed", async () => {
  const failed = [
    { id: "a", reason: "x" },
    { id: "b", reason: "x" },
  ];
  // The refusal is in the body, as a list of filters with a reason. Its length is the 2 in the
  // message, and the order in `clinic` stays unchanged.
  await openDialog({}, () => json({ ok: false, failed }));
  all("[data-pf-down]")[0]?.click();
  const alert = page.getByText("Some filters could not be reordered — reverted to the saved order. (2)");
  await expect.element(alert).toBeVisible();
  await expect.poll(rows).toEqual(["Filter a", "Filter b", "Filter c"]);
  await button("Dismiss").click();
  await expect.element(alert).not.toBeInTheDocument();
});

// The first “Yes” is sent twice and fails, and the second one succeeds, which makes three requests
// in all.
test("a filter is deleted after a question, which stays when that fails", async () => {
  const { clinic, changes } = await openDialog({}, ({ url, before }) =>
    url.endsWith("/b") && before < 2 ? status(500) : undefined,
  );
  const question = page.getByText('Delete the filter "Filter b"?', { exact: false });
  // The second click of a double click must not answer the question.
  await button("Delete Filter b").dblClick();
  await expect.element(question).toBeVisible();
  await button("Yes, delete").click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Not deleted");
  await expect.element(question).toBeVisible();
  await button("Yes, delete").click();
  await expect.poll(rows).toEqual(["Filter a", "Filter c"]);
  expect(changes()).toEqual(Array(3).fill(["DELETE patient-filters/b", null]));

  // A colleague has just deleted this one.
  await button("Delete Filter c").click();
  // The server now answers 404 for c. The filter is gone as wished, so the row disappears as after
  // any other deletion.
  clinic.filters = [filter("a")];
  await button("Yes, delete").click();
  await expect.poll(rows).toEqual(["Filter a"]);
});

test("when a colleague deletes a filter that is being edited, its form says so and keeps what was typed", async () => {
  const { clinic } = await openDialog();
  const [a, b, c] = clinic.filters as [PatientFilter, PatientFilter, PatientFilter];
  await button("Edit Filter b").click();
  await field("Filter name").fill("Bridges");
  // Saving b now gets a 404, and the list no longer holds it. The row must stay until the form is
  // cancelled.
  clinic.filters = [a, c];
  await button("Save").click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("This filter was deleted");
  await expect.element(field("Filter name")).toHaveValue("Bridges");
  all("[data-pf-form-cancel]")[0]?.click();
  await expect.poll(rows).toEqual(["Filter a", "Filter c"]);

  // This time the list is read again while somebody is typing.
  await button("Edit Filter c").click();
  await field("Filter name").fill("Crowns");
  clinic.filters = [a, b];
  // Reads the list again without any press in the dialog, so the form has to notice the deletion
  // from the new list alone.
  reloadScreen();
  await expect.element(page.getByRole("alert")).toMatchTextContent("This filter was deleted");
  await expect.element(field("Filter name")).toHaveValue("Crowns");
});

test("all sections are saved together, and a refusal keeps the changes", async () => {
  const { changes } = await openDialog({}, ({ before }) => (before < 2 ? status(500) : undefined));
  await button("Main sections").click();
  // This is Filter b, whose key “gone” belongs to no section.
  await expect.element(page.getByText("1 filter moves to “Other”")).toBeVisible();
  await button("+ New section").click();
  await expect.element(page.getByText("Every section needs a name.")).toBeVisible();
  await expect.element(button("Save sections")).toBeDisabled();
  await expect.element(field("English").nth(1)).toHaveFocus();
  await userEvent.keyboard(" Implants ");
  // Moves the new section above Orthodontics, so the order is part of what is saved.
  all("[data-pf-section-up]")[1]?.click();
  await button("Save sections").click();
  await expect.element(page.getByText("it is saved only once", { exact: false })).toBeVisible();
  await button("Save sections").click();
  await expect.element(button("New filter")).toBeVisible();
  // The new section is sent without a key. Its name is trimmed and also fills the Arabic label,
  // which was left empty.
  const sections = [{ label: "Implants", labelAr: "Implants" }, ORTHO];
  expect(changes()).toEqual(Array(3).fill(["PUT patient-filter-sections", { sections }]));
});

test("two people change the sections at the same time, and neither loses anything", async () => {
  // The key is the first label too, so a renamed section can still be told by its key.
  const name = (key: string, label = key): FilterSection => ({ key, label, labelAr: label });
  const { clinic } = await openDialog({
    sections: ["Braces", "Roots", "Gums", "Crowns"].map((key) => name(key)),
  });
  await button("Main sections").click();
  await field("English").nth(1).fill("Root canals");
  await button("Remove the section Crowns").click();
  await button("+ New section").click();
  await userEvent.keyboard("Implants");
  // Meanwhile a colleague has renamed, deleted and added one.
  clinic.sections = [name("Braces", "Orthodontics"), name("Roots"), name("Crowns"), name("Surgery")];
  await button("Save sections").click();
  await expect.element(button("New filter")).toBeVisible();
  const labels = clinic.sections.map(({ label }) => label);
  expect(labels).toEqual(["Orthodontics", "Root canals", "Implants", "Surgery"]);
});

test("the default sections can be restored, there are 24 at most, and going back drops the changes", async () => {
  // One below the limit, so a single new section reaches 24 and disables the button.
  const many = Array.from({ length: 23 }, (_, index) => ({ ...ORTHO, key: `${index}` }));
  const { changes } = await openDialog({ sections: many });
  await button("Main sections").click();
  await button("+ New section").click();
  await expect.element(button("+ New section")).toBeDisabled();
  // The section just added was not saved, so the editor must open with 23 again.
  await button("Back").click();
  await button("Main sections").click();
  expect(all("[data-role=pf-section-row]")).toHaveLength(23);
  await button("Restore the default sections").click();
  await button("Save sections").click();
  await expect.element(button("New filter")).toBeVisible();
  expect(changes()).toEqual([["PUT patient-filter-sections", { sections: DEFAULT_FILTER_SECTIONS }]]);
});

test("a double click opens the form of a new filter below a long list", async () => {
  await openDialog({ filters: [..."abcdefghijklmnop"].map((id) => filter(id)) });
  // The first click replaces the button with the form. The second lands on whatever is there now,
  // and must not close it.
  await button("New filter").dblClick();
  await expect.element(field("Filter name")).toBeVisible();
});

test("after something was removed by keyboard, the focus stays near its place", async () => {
  await openDialog({ sections: [ORTHO, { ...ORTHO, key: "endo", label: "Endodontics" }] });
  // Focuses the button and then uses only keys, because a click would move the focus by itself.
  const press = async (name: string, keys: string) => {
    button(name).element().focus();
    await userEvent.keyboard(keys);
  };
  await press("Edit Filter a", "{Enter}");
  // Enter removes the only chip together with its focused button. Tab must then reach the field
  // beside it instead of starting again at the top of the page.
  await press("Remove keyword: a", "{Enter}{Tab}");
  await expect.element(page.getByPlaceholder("e.g. braces")).toHaveFocus();

  // Enter opens the question, Shift and Tab go back to “Yes, delete”, and Enter confirms.
  await press("Delete Filter b", "{Enter}{Shift>}{Tab}{/Shift}{Enter}");
  // The first filter is being edited, so its name is not shown.
  await expect.poll(rows).toEqual(["Filter c"]);
  // The first row shows a form and has no move buttons, so this is the one of Filter c, the row
  // that follows the deleted one.
  await expect.poll(() => document.activeElement).toBe(all("[data-pf-up]")[0]);

  await press("Main sections", "{Enter}");
  await press("Remove the section Orthodontics", "{Enter}");
  expect(all("[data-role=pf-section-row]")[0]?.contains(document.activeElement)).toBe(true);
});

test("the dialog closes without asking, also with a form open", async () => {
  const { onClose } = await openDialog();
  await expect.element(page.getByRole("dialog", { name: "Patient filters" })).toBeVisible();
  await expect.element(button("Cancel")).toHaveFocus();
  await button("New filter").click();
  // Escape is pressed inside a text field with something typed, and still closes the dialog at the
  // first press.
  await userEvent.keyboard("Braces{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
});
