/*
 * Drives the editor of cases in a real browser and compares three things: what is on the page,
 * what the fixture has stored and which writes it was sent. Each test starts with a new fixture,
 * whose `lists` hold the records and whose `writes` keep the requests in order. Through `trouble`
 * a test makes a request fail or wait, before or after it took effect, and through `answers` it
 * decides what a write does. Lists, answers and lasting trouble have to be set before the step
 * that meets them, often before the editor is rendered.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { SiteResult } from "../../../data/records/site.ts";
import { pressIfThere, secondClick } from "../../../kit/press-fixture.ts";
import { button, picture, renderSite, type SiteFixture, siteFixture, toast } from "../parts/site-fixture.tsx";
import { ResultsEditor } from "./ResultsEditor.tsx";

/**
 * A case without photos, consent or service; `fields` come last and win. The id must be a number
 * as text, since the sort order is made from it: "1" gives 1.
 */
const result = (id: string, fields: Partial<SiteResult> = {}): SiteResult => ({
  ...{ id, titleEn: `Case ${id}`, titleAr: "", captionEn: "", captionAr: "", serviceId: null },
  ...{ beforeMediaId: null, afterMediaId: null, consentConfirmed: false },
  ...{ published: false, archived: false, sortOrder: Number(id) },
  ...fields,
});

const PUBLIC = { consentConfirmed: true, published: true, beforeMediaId: "old-1", afterMediaId: "old-2" };

/**
 * The id is also the English name, so a test can choose "Braces" by its label and then expect
 * "Braces" as the stored id.
 */
const service = (id: string, archived = false) => ({ id, nameEn: id, nameAr: "", archived, sortOrder: 1 });

let site: SiteFixture;
beforeEach(async () => {
  await page.viewport(390, 900);
  // One service on offer and one archived, which the choice must not offer to a case that doesn't
  // have it yet.
  site = siteFixture({ "/results": [result("1")], "/services": [service("Braces"), service("Gold", true)] });
});

/**
 * A function, because tests replace the list and its records change: each call reads the first
 * case as it is now. It hands out the record itself, so a test can also alter it, as a colleague
 * would.
 */
const stored = () => site.lists["/results"]?.[0] as unknown as SiteResult;
const consent = page.getByRole("checkbox", { name: /The patient has consented/ });

/** What is sent for a case without photos. */
const agreement = { consentConfirmed: true, seen: { beforeMediaId: [""], afterMediaId: [""] } };

// Follows one case through consent, publishing and the withdrawal of consent, with an unsaved
// title in the form all the while.
test("a case can be published only while its patient agrees", async () => {
  await renderSite(<ResultsEditor />);
  await button("Edit").click();
  await expect.element(button("Publish")).toBeDisabled();
  await expect.element(button("Publish")).toHaveAttribute("title", "Confirm consent to enable publishing.");
  // Typed before consent is given, to show that the consent is written alone: the first write
  // below has no title in it.
  await page.getByLabelText("Case title · English").fill("Half a title");
  await consent.click();
  await button("Publish").click();
  await expect.element(page.getByText("Live", { exact: true })).toBeVisible();
  await consent.click();
  await expect.element(page.getByText("Draft", { exact: true })).toBeVisible();
  await expect.element(button("Publish")).toBeDisabled();
  const none = { titleAr: "", captionEn: "", captionAr: "", serviceId: null };
  // The values that the form started from, not the typed ones: the title is "Case 1" here and
  // "Half a title" in the write. A service of null is listed as an empty text.
  const seen = { titleEn: ["Case 1"], titleAr: [""], captionEn: [""], captionAr: [""], serviceId: [""] };
  // Publishing saves the open form in the same write. Taking the consent back unpublishes in one
  // write too, so the case can't stay public between two requests.
  expect(site.writes).toEqual([
    ["PATCH /results/1", agreement],
    ["PATCH /results/1", { ...none, titleEn: "Half a title", seen, published: true }],
    ["PATCH /results/1", { consentConfirmed: false, published: false }],
  ]);
  await expect.element(page.getByLabelText("Case title · English")).toHaveValue("Half a title");
});

test("Enter on the consent saves no form", async () => {
  await renderSite(<ResultsEditor />);
  await button("Edit").click();
  await page.getByLabelText("Case title · English").fill("Half a title");
  consent.element().focus();
  // Enter and then a space. The space ticks the box; had Enter saved the form around it, a write
  // with the half title would stand before the agreement.
  await userEvent.keyboard("{Enter} ");
  await expect.element(consent).toBeChecked();
  await expect.element(consent).toHaveFocus();
  expect(site.writes).toEqual([["PATCH /results/1", agreement]]);
});

test("nobody is left with a wrong belief when the answer to taking the consent back is lost", async () => {
  site.lists["/results"] = [result("1", PUBLIC)];
  await renderSite(<ResultsEditor />);
  await button("Edit").click();
  // "after" means that the clinic has carried out the write and only its answer is lost. Reading
  // still works, so the editor can find out that the consent is gone and say "Saved".
  site.trouble = (request, when) => {
    if (request.startsWith("PATCH") && when === "after") throw new TypeError("connection lost");
  };
  await consent.click();
  await toast("Saved");
  await expect.element(page.getByText("Draft", { exact: true })).toBeVisible();

  // Now the clinic can't even be asked.
  site.trouble = (_request, when) => {
    // Now the answer to every request is lost, reads included. The consent is given and stored,
    // but the editor can't learn of it: it keeps the box empty and warns that the photos may be
    // public.
    if (when === "after") throw new TypeError("connection lost");
  };
  await consent.click();
  await expect.element(page.getByText(/The photos may be public/)).toBeVisible();
  await expect.element(consent).not.toBeChecked();
  site.trouble = () => undefined;
  await button("Reload").click();
  // Reloading shows that the second click had arrived after all.
  await expect.element(consent).toBeChecked();
  await expect.element(page.getByText(/The photos may be public/)).not.toBeInTheDocument();
});

test("a double click doesn't undo what its first click did", async () => {
  site.lists["/results"] = [result("1", PUBLIC)];
  await renderSite(<ResultsEditor />);
  await button("Edit").click();
  await button("Unpublish").click();
  await expect.element(button("Publish")).toBeEnabled();
  // After "Unpublish" the button reads "Publish", so the second click of a double click would put
  // the case back on the site.
  secondClick(button("Publish"));
  await consent.click();
  await expect.element(consent).not.toBeChecked();
  // Waits until the box can be used again. Otherwise the second click might be ignored just
  // because the list is busy, and the test would prove nothing.
  await expect.element(consent).toBeEnabled();
  secondClick(consent);
  await button("Archive").click();
  await expect.element(button("Restore")).toBeEnabled();
  secondClick(button("Restore"));
  await button("Add a case").click();
  expect(stored()).toMatchObject({ published: false, consentConfirmed: false, archived: true });
  // Unpublish, consent taken back, archive: one write for each first click and none for the second
  // ones.
  expect(site.writes).toHaveLength(3);
});

// The answer to the photo is held back while the case gets its consent and is published. When it
// arrives, it must not put the older state on the page.
test("a late answer about a photo doesn't hide that the case was published meanwhile", async () => {
  const { container } = await renderSite(<ResultsEditor />);
  await button("Edit").click();
  const late = Promise.withResolvers<void>();
  let answers = 0;
  site.trouble = (request, when) => {
    // Holds back only the first answer; `answers++` lets those to the consent and to publishing
    // through. The photo itself is stored by then, which the next poll relies on.
    if (when === "after" && request === "PATCH /results/1" && answers++ === 0) return late.promise;
  };
  await userEvent.upload(container.querySelector("input[type=file]") as HTMLInputElement, picture());
  await expect.poll(() => stored().beforeMediaId).toBe("media-1");
  await consent.click();
  await button("Publish").click();
  await expect.element(button("Unpublish")).toBeEnabled();
  // Makes reading the cases fail, so that a fresh list can't repair what the late answer might
  // have spoiled.
  site.trouble = (request) => (request === "GET /results" ? Response.json({}, { status: 500 }) : undefined);
  late.resolve();
  await expect.element(page.getByText("Could not load your site content.")).toBeVisible();
  await expect.element(page.getByText("Live", { exact: true })).toBeVisible();
  await expect.element(consent).toBeChecked();
});

test("two photos that are chosen one after the other both arrive, each in its place", async () => {
  const { container } = await renderSite(<ResultsEditor />);
  await button("Edit").click();
  const first = Promise.withResolvers<void>();
  // Only the first upload waits, so the second photo overtakes it. The ids follow the order of the
  // start: "before" becomes media-1 although it is stored last.
  site.trouble = (request) => (request === "PUT /upload/1" ? first.promise : undefined);
  const inputs = container.querySelectorAll<HTMLInputElement>("input[type=file]");
  const shown = (slot: string) =>
    container.querySelector<HTMLImageElement>(`[data-result-photo=${slot}] img`);
  await userEvent.upload(inputs[0] as HTMLInputElement, picture("before.png"));
  await expect.element(page.getByRole("button", { name: /Uploading/ })).toBeVisible();
  await userEvent.upload(inputs[1] as HTMLInputElement, picture("after.png"));
  await expect.poll(() => stored().afterMediaId).toBe("media-2");
  expect(stored().beforeMediaId).toBeNull();
  first.resolve();
  await expect.poll(() => stored().beforeMediaId).toBe("media-1");
  expect(stored().afterMediaId).toBe("media-2");
  // A blob address means that the slot shows the file chosen here. The two must differ, or one
  // slot would show the picture of the other.
  await expect.poll(() => shown("before")?.src).toMatch(/^blob:/);
  expect(shown("after")?.src).toMatch(/^blob:/);
  expect(shown("after")?.src).not.toBe(shown("before")?.src);

  // A colleague has replaced one. Nobody agrees to it unseen.
  Object.assign(stored(), { afterMediaId: "theirs" });
  // The page still shows media-2, so "theirs" isn't among the photos that this consent names as
  // seen, and it isn't stored. The click brings the colleague's photo onto the page instead.
  await consent.click();
  await expect.poll(() => shown("after")?.src.startsWith("blob:") ?? false).toBe(false);
  expect(shown("before")?.src).toMatch(/^blob:/);
  expect(stored().consentConfirmed).toBe(false);
  // Now the colleague's photo is in view, and the same click counts.
  await consent.click();
  await expect.element(consent).toBeChecked();
});

test("whoever replaces a photo of a public case reads that the case has left the site, and why", async () => {
  site.lists["/results"] = [result("1", PUBLIC)];
  // Plays a clinic that drops consent and publication with each write to the case, whatever the
  // write asks for.
  site.answers["PATCH /results/1"] = (fields) =>
    Object.assign(stored(), fields, { consentConfirmed: false, published: false });
  const { container } = await renderSite(<ResultsEditor />);
  await button("Edit").click();
  await userEvent.upload(container.querySelector("input[type=file]") as HTMLInputElement, picture());
  const notice = page.getByText(/off the site until you confirm that the patient agrees to the new photo/);
  await expect.element(notice).toBeVisible();
  await expect.element(page.getByText("Draft", { exact: true })).toBeVisible();
  await expect.element(consent).not.toBeChecked();
  // The answer to this write says again that there is no consent. The notice goes all the same,
  // because ConsentBox closes it before it writes; that is why the box isn't expected to be
  // ticked.
  await consent.click();
  await expect.element(notice).not.toBeInTheDocument();
});

test("a new case needs a text, and opens with its photos and its consent", async () => {
  site.lists["/results"] = [];
  await renderSite(<ResultsEditor />);
  await expect.element(page.getByText("No cases yet — add your first.")).toBeVisible();
  await button("Add a case").click();
  // With all texts empty nothing is sent, and there is no consent to ask for as long as the case
  // doesn't exist.
  await button("Add case").click();
  await toast("Could not save — please try again.");
  expect(site.writes).toEqual([]);
  await expect.element(consent).not.toBeInTheDocument();
  // One text in one language is enough for a new case.
  await page.getByLabelText("Caption · Arabic").fill("ابتسامة جديدة");
  await page.getByLabelText("Related service").selectOptions("Braces");
  await button("Add case").click();
  // Found without pressing "Edit": the new case is open already.
  await expect.element(consent).not.toBeChecked();
  expect(stored()).toMatchObject({ titleEn: "", captionAr: "ابتسامة جديدة", serviceId: "Braces" });
});

test("a case keeps a service that was archived since, until somebody chooses another one", async () => {
  site.lists["/results"] = [result("1", { serviceId: "Gold" })];
  await renderSite(<ResultsEditor />);
  await button("Edit").click();
  const choice = page.getByLabelText("Related service");
  await expect.element(choice).toHaveDisplayValue("Gold");
  // Unlike a new case, an existing one may be saved with its last text removed.
  await page.getByLabelText("Case title · English").fill("");
  await button("Save case").click();
  await toast("Saved");
  expect(stored()).toMatchObject({ titleEn: "", serviceId: "Gold" });
  // "None" has an empty value in the choice and must be stored as null, not as an empty text.
  await choice.selectOptions("None");
  await button("Save case").click();
  await expect.poll(() => stored().serviceId).toBeNull();
});

test("services that couldn't be read aren't missing from the choice unseen", async () => {
  // Only the services fail. The cases arrive, so the form opens and has to say itself what it
  // lacks.
  site.trouble = (request) => (request === "GET /services" ? new Response(null, { status: 500 }) : undefined);
  await renderSite(<ResultsEditor />);
  await button("Edit").click();
  await expect.element(page.getByText("The services could not be loaded.")).toBeVisible();
  site.trouble = () => undefined;
  pressIfThere(button("Retry"));
  await expect.element(page.getByRole("option", { name: "Braces" })).toBeInTheDocument();
});
