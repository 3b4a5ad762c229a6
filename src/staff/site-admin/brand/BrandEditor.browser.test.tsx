/*
 * Runs the whole brand form in a real browser against a fixture that keeps a brand and a draft,
 * records what is written and can fail or hold back a request. `site.trouble` is asked before and
 * after a request is carried out: throwing after it means that the write took effect and its
 * answer was lost. `site.answers` replaces the answer to one request. Tests type or choose files,
 * save, and then compare the screen with what was sent and stored. Those that need a staged draft
 * replace `site` before they render.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { CLINIC_LOGO_EVENT } from "../../../data/api/clinic-logo.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { button, renderSite, toast } from "../parts/site-fixture.tsx";
import { BrandEditor } from "./BrandEditor.tsx";
import { type BrandFixture, brandFixture, chooseFile } from "./brand-fixture.ts";

/**
 * Shared by all tests, so its calls are cleared before each. It shows whether the rest of the app
 * was told to read the session again.
 */
const refreshSession = vi.fn(async () => {});
let site: BrandFixture;
beforeEach(async () => {
  await page.viewport(1000, 900);
  refreshSession.mockClear();
  site = brandFixture();
});

const render = (editor = <BrandEditor />) => renderSite(editor, { staff: { refreshSession } });
/**
 * Matches the whole label, so that a longer label containing the same words isn't found as well.
 */
const field = (name: string) => page.getByLabelText(name, { exact: true });
const name = field("Clinic name · English");
const save = button("Save identity");
/** What was written to the brand, without what its writer had seen. */
const sent = () =>
  site.writes.filter(([request]) => request === "PATCH /brand").map(([, { seen: _, ...fields }]) => fields);

test("saving sends only what was changed, and the app's header learns the new name", async () => {
  const dirty: boolean[] = [];
  await render(<BrandEditor onDirtyChange={(isDirty) => dirty.push(isDirty)} />);
  await expect.element(save).toHaveAttribute("aria-disabled", "true");
  await name.fill("Palm Dental");
  await expect.element(page.getByText("Unsaved changes")).toBeVisible();
  // Typing the stored name again makes the form unchanged: what counts is the difference from the
  // stored brand, not whether somebody typed.
  await name.fill("Nakhla Dental");
  await expect.element(save).toHaveAttribute("aria-disabled", "true");
  await name.fill("Palm Dental");
  // A colleague changes another field meanwhile. The save must not send the old city back, and the
  // form takes over the new one.
  site.brand.city = "Basra";
  await save.click();
  await toast("Saved");
  expect(sent()).toEqual([{ nameEn: "Palm Dental" }]);
  await expect.element(field("City · English")).toHaveValue("Basra");
  expect(refreshSession).toHaveBeenCalledOnce();
  // In order: unchanged at first, changed by "Palm Dental", unchanged with the stored name,
  // changed again, unchanged once saved.
  expect(dirty).toEqual([false, true, false, true, false]);
});

test("below the opening hours stands where the booking hours are set", async () => {
  await render();
  await expect
    .element(page.getByText("When patients can book is set under “Availability & booking hours”."))
    .toBeVisible();
});

test("a colleague's words are shown before they are replaced, also those of a list", async () => {
  await render();
  await button("Add a value").click();
  await expect.element(field("Value · English")).toHaveFocus();
  await field("Value · English").fill("Patience");
  // Stored after the form was read, so the person saving hasn't seen it yet.
  site.brand.valuesList = [{ title_en: "Honesty", title_ar: "الصدق", desc_en: "", desc_ar: "" }];
  await save.click();
  const refusal = page.getByText(/“Honesty · الصدق”/);
  await expect.element(refusal).toBeVisible();
  // The first save was refused: the colleague's item is still the one that is stored, and the
  // typed one is still in the form.
  expect(site.brand.valuesList).toHaveLength(1);
  await expect.element(field("Value · English")).toHaveValue("Patience");
  // Now that the colleague's words have been shown, the same press replaces them.
  await save.click();
  // Otherwise it would stay for seconds, and ask people to save what is saved.
  await expect.element(refusal, { timeout: 2000 }).not.toBeInTheDocument();
  await toast("Saved");
  expect(site.brand.valuesList).toEqual([{ title_en: "Patience", title_ar: "", desc_en: "", desc_ar: "" }]);
});

test("nobody types into the form while it is written", async () => {
  await render();
  await name.fill("Slow name");
  // Holds the PATCH open until it is resolved below, which leaves time to look at the locked form.
  const written = Promise.withResolvers<void>();
  site.trouble = (request, when) =>
    request === "PATCH /brand" && when === "before" ? written.promise : undefined;
  await save.click();
  await expect.element(name).toHaveAttribute("readonly");
  await expect.element(button("Add a value")).toBeDisabled();
  written.resolve();
  await toast("Saved");
  await expect.element(name).not.toHaveAttribute("readonly");
});

test("a text that was saved although its answer got lost no longer counts as unsaved", async () => {
  await render();
  await name.fill("Palm Dental");
  // The name is stored, but the form gets no answer. It can learn that the text is saved only by
  // looking at the brand again.
  site.trouble = (request, when) => {
    if (request === "PATCH /brand" && when === "after") throw new TypeError("connection lost");
  };
  await save.click();
  await expect.element(page.getByText(/hasn’t confirmed/)).toBeVisible();
  await expect.element(page.getByText("Unsaved changes")).not.toBeInTheDocument();
  await expect.element(name).toHaveValue("Palm Dental");
  // The header still has to learn the name, since it did change.
  expect(refreshSession).toHaveBeenCalledOnce();
});

test("whoever loses the right to edit reads so, and still sees their text", async () => {
  await render();
  await name.fill("Palm Dental");
  const refusal = { error: "forbidden", messageEn: "Not saved: no right", messageAr: "لا صلاحية" };
  site.answers["PATCH /brand"] = () => Response.json(refusal, { status: 403 });
  await save.click();
  // The words come from the answer itself, not from the form's own texts.
  await toast("Not saved: no right");
  await expect.element(name).toHaveValue("Palm Dental");
  // The workspace closes the screen as soon as the session says that they may not see it.
  expect(refreshSession).not.toHaveBeenCalled();
});

test("a link gets its https://, and a field that isn't a link says so before anything is sent", async () => {
  await render();
  await field("Instagram").fill("social.example/nakhla");
  await field("WhatsApp").fill("0770 123 4567");
  // Enter in a field submits the form, so this takes the same path as the button.
  await userEvent.keyboard("{Enter}");
  await expect.element(field("WhatsApp")).toHaveAccessibleDescription(/A number alone isn’t a link/);
  await expect.element(field("WhatsApp")).toHaveFocus();
  await expect.element(field("Instagram")).toHaveValue("https://social.example/nakhla");
  // One wrong field holds back the whole save, including the Instagram link that is fine.
  expect(site.writes).toEqual([]);

  await field("WhatsApp").fill("chat.example/964770");
  await userEvent.keyboard("{Enter}");
  await toast("Saved");
  expect(sent()).toEqual([
    { socials: { instagram: "https://social.example/nakhla", whatsapp: "https://chat.example/964770" } },
  ]);
});

test("one of the two names may be missing, but not both", async () => {
  await render();
  await name.fill("");
  // A space alone counts as no name, so both names are missing here.
  await field("Clinic name · Arabic").fill(" ");
  await save.click();
  await expect.element(name).toHaveAccessibleDescription(/at least one language/);
  await expect.element(name).toHaveFocus();
  expect(site.writes).toEqual([]);
  await field("Clinic name · Arabic").fill("عيادة النخلة");
  await save.click();
  await toast("Saved");
  // The Arabic name is back to what is stored, so just the emptied English one is sent.
  expect(sent()).toEqual([{ nameEn: "" }]);
});

test("a list takes as many items as the site shows", async () => {
  const value = { title_en: "", title_ar: "", desc_en: "", desc_ar: "" };
  // Twelve values fill that list, so its add button is gone, while the stats, counted separately,
  // still take more.
  site.brand.valuesList = Array(12).fill(value);
  await render();
  await expect.element(button("Add a stat")).toBeVisible();
  await expect.element(button("Add a value")).not.toBeInTheDocument();
  await button("Remove").first().click();
  await expect.element(button("Add a value")).toBeVisible();
});

test("a logo that can't be uploaded is told, and nothing else goes wrong", async () => {
  // Refuses the very first step of an upload, so no brand may be written afterwards.
  site.answers["POST /media/sign-upload"] = () => Response.json({}, { status: 415 });
  await render();
  await chooseFile("[data-brand-logo-upload]", await drawnPicture());
  await toast("Could not save — please try again.");
  await expect.element(button("Upload a logo")).toBeEnabled();
  expect(sent()).toEqual([]);
});

test("a new logo is public at once, with its icons, and a later save leaves both alone", async () => {
  const logos: unknown[] = [];
  const note = (event: Event) => logos.push((event as CustomEvent).detail.url);
  addEventListener(CLINIC_LOGO_EVENT, note);
  // Worked out when it is asked, so the address proves that the logo was looked up after its id
  // had been stored.
  site.answers["GET /api/staff/clinic-logo"] = () => ({ logoUrl: `/logo/${site.brand.logoMediaId}` });
  await render();
  await name.fill("Palm Dental");
  let isLost = true;
  // Loses the answer to the first PATCH, the one that stores the logo. The logo must nevertheless
  // be reported as saved, and announced exactly once.
  site.trouble = (request, when) => {
    if (request !== "PATCH /brand" || when !== "after" || !isLost) return;
    isLost = false;
    throw new TypeError("connection lost");
  };
  await chooseFile("[data-brand-logo-upload]", await drawnPicture());
  await expect.element(button("Replace logo")).toBeVisible();
  await toast("Saved");
  expect(logos).toEqual(["/logo/media-1"]);
  // The typed name isn't stored along with the logo: it waits for its own save.
  expect(site.brand).toMatchObject({
    nameEn: "Nakhla Dental",
    logoMediaId: "media-1",
    iconMedia: { i192: "media-2", i512: "media-3" },
  });

  await expect.element(name).toHaveValue("Palm Dental");
  await save.click();
  // Carries the name alone. Sending the logo or icons again could undo a newer picture.
  await expect.poll(() => sent().at(-1)).toEqual({ nameEn: "Palm Dental" });
  // The listener sits on the window and would otherwise outlive this test.
  removeEventListener(CLINIC_LOGO_EVENT, note);
});

test("a picture of another kind is refused, and a hero image can be removed", async () => {
  site.brand.heroMediaId = "hero";
  await render();
  await expect.element(button("Replace hero")).toBeVisible();
  await chooseFile("[data-brand-hero-upload]", new File(["gif"], "hero.gif", { type: "image/gif" }));
  await toast("Choose a PNG, JPG or WebP image.");
  // The kind of file is checked before anything is uploaded.
  expect(site.writes).toEqual([]);
  await button("Remove").click();
  await expect.element(button("Upload hero")).toBeVisible();
  // Null is what takes the picture away; leaving the field out would mean that it didn't change.
  expect(sent()).toEqual([{ heroMediaId: null }]);
});

test.each([
  ["Publish changes", "Changes published"],
  ["Discard draft", "Draft discarded"],
])(
  "“%s” asks before an unsaved text goes, and is done although its answer gets lost",
  async (action, done) => {
    // A draft whose gallery is null is still a staged change, so the banner with both buttons
    // shows.
    site = brandFixture({}, { app_gallery: null });
    let isLost = false;
    site.trouble = (request, when) => {
      // Lets reads through and loses the answer to the first write. The form can then find out
      // from a read that the draft is gone.
      if (request.startsWith("GET") || when === "before" || isLost) return;
      isLost = true;
      throw new TypeError("connection lost");
    };
    await render();
    await name.fill("Unsaved");
    await button(action).click();
    await button("Keep editing").last().click();
    await expect.element(name).toHaveValue("Unsaved");
    // "Keep editing" must leave both alone: the typed text and the staged draft.
    expect(site.draft).not.toBeNull();
    await button(action).click();
    await button("Discard changes").click();
    await toast(done);
    // Once the draft has ended, the typed text is dropped and the stored name returns.
    await expect.element(name).toHaveValue("Nakhla Dental");
    await expect.element(button(action)).not.toBeInTheDocument();
    expect(site.draft).toBeNull();
  },
);

test("what the platform doesn't publish stays staged, and the text stays typed", async () => {
  site = brandFixture({}, { app_gallery: [] });
  // The request itself succeeds, but its answer says that nothing was published. A good status
  // alone must not count as done.
  site.answers["POST /brand-publish"] = () => ({ ok: false });
  await render();
  await name.fill("Unsaved");
  await button("Publish changes").click();
  await button("Discard changes").click();
  await toast("Could not update the draft.");
  await expect.element(button("Publish changes")).toBeVisible();
  await expect.element(name).toHaveValue("Unsaved");
});

test("whoever goes to another screen finds the text again", async () => {
  // The keeper is unmounted together with the editor, so the text has to be kept outside both for
  // the second render to find it.
  const screen = (
    <DraftKeeper name="site" placeOf={() => 0}>
      <BrandEditor />
    </DraftKeeper>
  );
  const view = await render(screen);
  await name.fill("Half a na");
  await view.unmount();
  await render(screen);
  await expect.element(name).toHaveValue("Half a na");
});

test("a failed read is told, and read again", async () => {
  site.trouble = (request) => (request === "GET /brand" ? Response.json({}, { status: 500 }) : undefined);
  await render();
  await expect.element(page.getByText("Could not load your site content.")).toBeVisible();
  site.trouble = () => undefined;
  await button("Reload").click();
  await expect.element(name).toHaveValue("Nakhla Dental");
});

/**
 * A real PNG, because icons are made out of the logo and that needs a picture that can be decoded.
 * It is wider than high, as logos often are.
 */
async function drawnPicture(): Promise<File> {
  const canvas = new OffscreenCanvas(300, 200);
  canvas.getContext("2d")?.fillRect(0, 0, 300, 200);
  return new File([await canvas.convertToBlob()], "logo.png", { type: "image/png" });
}

test("while the staged changes can't be read, nobody takes them for none", async () => {
  site = brandFixture({}, { app_gallery: ["m1"] });
  site.trouble = (request) =>
    request === "GET /brand-draft" ? new Response(null, { status: 500 }) : undefined;
  await render();
  await expect
    .element(page.getByText("Whether changes wait to be published could not be read."))
    .toBeVisible();
  site.trouble = () => undefined;
  // The page may have read the draft again by itself, and then there is no button left to press.
  pressIfThere(button("Retry"));
  await expect.element(button("Publish changes")).toBeVisible();
});
