/*
 * Drives the galleries of services and posts in a browser against a simulated site, whose lists
 * the tests fill beforehand and read back afterwards. A new site is made before each test, so no
 * stored picture or recorded write carries over. Failures come from site.trouble, which is given
 * the request and the moment, and can throw, answer or wait in its place. The tests compare what
 * the screen shows with what the site holds and with site.writes. Where something has to outlive
 * its screen, the screen stands in a DraftKeeper and is unmounted and rendered again.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { setShellNavigate } from "../../../data/requests/session-hooks.ts";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import {
  button,
  doesReloadAsk,
  picture,
  refusalOf,
  renderSite,
  type SiteFixture,
  siteFixture,
  toast,
} from "../parts/site-fixture.tsx";
import { PostsEditor } from "../posts/PostsEditor.tsx";
import { ServicesEditor } from "../services/ServicesEditor.tsx";
import { ServiceImagesEditor } from "./ServiceImagesEditor.tsx";

/**
 * The sort order is taken from the id, so ids have to be numeric: image("2") stands after
 * image("1") unless fields says otherwise.
 */
const image = (id: string, fields = {}) => ({
  ...{ id, captionEn: `Picture ${id}`, captionAr: "", archived: false, sortOrder: Number(id) },
  ...fields,
});

const IMAGES = "/services/1/images";

let site: SiteFixture;
beforeEach(async () => {
  await page.viewport(1000, 900);
  const [post, service] = [
    { ...{ id: "1", kind: "post", titleEn: "News", titleAr: "", bodyEn: "", bodyAr: "" }, sortOrder: 1 },
    { ...{ id: "1", nameEn: "Whitening", nameAr: "", descEn: "", descAr: "", mins: 30 }, sortOrder: 1 },
  ];
  site = siteFixture({
    "/posts": [post, { ...post, id: "2", sortOrder: 2 }],
    "/services": [{ ...service, priceIqd: null, siteVisible: true, archived: false }],
    "/posts/1/images": [image("1")],
    "/posts/2/images": [],
    [IMAGES]: [image("1"), image("2"), image("3", { archived: true, captionEn: "" })],
  });
  // Takes the items in turn and stops at the first refusal, with the earlier items already stored.
  // An item with an unknown id is merged into an object that nobody keeps, so it changes nothing.
  site.answers[`PATCH ${IMAGES}`] = ({ items }) => {
    for (const item of items as Record<string, unknown>[]) {
      const stored = images().find(({ id }) => id === item.id) ?? {};
      const refusal = refusalOf(item, stored);
      if (refusal) return refusal;
      // What the sender had seen serves the comparison in refusalOf and must not end up in the
      // stored picture.
      const { seen: _, ...fields } = item;
      Object.assign(stored, fields);
    }
    return {};
  };
});

/**
 * Looks the list up at each call, because tests replace both the list and, through beforeEach, the
 * whole site.
 */
const images = () => site.lists[IMAGES] ?? [];
const caption = (index = 0) => page.getByLabelText("Caption · English").nth(index);
const choose = async (...files: File[]) =>
  userEvent.upload(document.querySelector<HTMLInputElement>("input[type=file]") as HTMLInputElement, files);
/**
 * The error comes after the site has handled the request, so the write stands although the browser
 * hears of a broken connection. isLost limits this to the first matching request, and a repeated
 * one gets through.
 */
const loseAnswerTo = (method: string) => {
  let isLost = false;
  site.trouble = (request, when) => {
    if (request !== `${method} ${IMAGES}` || when !== "after" || isLost) return;
    isLost = true;
    throw new TypeError("connection lost");
  };
};
/**
 * Adding a picture is a write without items and adds nothing here, so this holds the patched items
 * alone, in the order they were sent.
 */
const sentItems = () => site.writes.flatMap(([, { items }]) => items ?? []);

test("a caption stays while other pictures are moved, removed and added, and is sent as it was typed", async () => {
  await renderSite(<ServiceImagesEditor serviceId="1" />);
  await expect.element(button("Save")).toHaveAttribute("aria-disabled", "true");
  await caption().fill(" Before ");
  // Index 1 is the second row, so picture 2 moves to the top and the half-typed picture 1 becomes
  // caption(1).
  await button("Move up", 1).click();
  await expect.element(caption(1)).toHaveValue(" Before ");
  await button("Remove from gallery").click();
  await toast("Saved");
  await choose(picture());
  // Picture 2 has left the top and the new picture stands at the end: the typed caption is back at
  // index 0, and the empty one at index 1 belongs to the new picture.
  await expect.element(caption(1)).toHaveValue("");
  await expect.element(caption()).toHaveValue(" Before ");
  await button("Save").click();
  await expect.element(button("Save")).toHaveAttribute("aria-disabled", "true");
  // The move is one swap of two orders, and the archiving touches picture 2 alone. Neither carries
  // the unsaved caption along, which goes out by itself at the end.
  expect(sentItems()).toEqual([
    ...[
      { id: "2", sortOrder: 1 },
      { id: "1", sortOrder: 2 },
    ],
    { id: "2", archived: true },
    { id: "1", captionEn: " Before ", seen: { captionEn: ["Picture 1"] } },
  ]);

  await caption().fill("After");
  await expect.element(button("Save")).toHaveAttribute("aria-disabled", "false");
  // Typing back what has just been saved counts as no change, so there is nothing left to save.
  await caption().fill(" Before ");
  await expect.element(button("Save")).toHaveAttribute("aria-disabled", "true");
});

test("a colleague's caption is never replaced unseen", async () => {
  await renderSite(<ServiceImagesEditor serviceId="1" />);
  await caption().fill("Mine");
  // Changes the stored picture behind the screen's back, in both languages, while the screen still
  // knows "Picture 1".
  Object.assign(images()[0] ?? {}, { captionEn: "Theirs", captionAr: "لهم" });
  await button("Save").click();
  await toast(/“Theirs”/);
  await expect.element(caption()).toHaveValue("Mine");
  // The first attempt was refused and told of "Theirs". Now that this text has been seen, the same
  // press replaces it, and the Arabic caption survives because it was never typed in and so isn't
  // sent.
  await button("Save").click();
  await toast("Saved");
  expect(images()[0]).toMatchObject({ captionEn: "Mine", captionAr: "لهم" });
});

test("several pictures are added in their order, each once", async () => {
  site.lists[IMAGES] = [];
  await renderSite(<ServiceImagesEditor serviceId="1" />);
  await expect.element(page.getByText("No images yet.")).toBeVisible();
  loseAnswerTo("POST");
  // The text file is turned away without using up an upload: 2.png becomes media-2, not media-3.
  // The lost answer to the first POST must not leave 1.png in the gallery twice.
  await choose(picture("1.png"), picture("note.txt", "text/plain"), picture("2.png"));
  await toast("Choose a PNG, JPG or WebP image.");
  await expect.poll(() => images().map(({ mediaId }) => mediaId)).toEqual(["media-1", "media-2"]);
  await expect.poll(() => document.querySelectorAll("[data-gallery-image] img").length).toBe(2);
});

test("of several pictures the one that failed is named, and can be tried again without coming twice", async () => {
  site.lists[IMAGES] = [];
  await renderSite(<ServiceImagesEditor serviceId="1" />);
  await expect.element(button("Add image")).toBeVisible();
  let posts = 0;
  // Counts the POSTs that arrived: the first is 1.png, the second and third are both attempts at
  // 2.png, and the fourth is 3.png.
  site.trouble = (request, when) => {
    if (request !== `POST ${IMAGES}` || when !== "after") return;
    posts += 1;
    // The second picture arrives, but the clinic's answers to it are lost.
    if (posts === 2 || posts === 3) throw new TypeError("connection lost");
  };
  await choose(picture("1.png"), picture("2.png"), picture("3.png"));
  await expect.element(page.getByText("Not added: 2.png")).toBeVisible();
  // All three are stored, although 2.png is named as not added. Trying again has to find it there
  // and leave the count at three.
  await expect.poll(() => images().length).toBe(3);
  await button("Try again").click();
  await expect.element(page.getByText(/Not added/)).not.toBeInTheDocument();
  await expect.poll(() => document.querySelectorAll("[data-gallery-image] img").length).toBe(3);
  expect(images()).toHaveLength(3);
});

test("whoever comes back while pictures are still being uploaded sees that, and then the pictures", async () => {
  site.lists[IMAGES] = [];
  const upload = Promise.withResolvers<void>();
  // Holds the first upload open until the test resolves it, so the screen can be left and entered
  // again in the middle of it.
  site.trouble = (request) => (request === "PUT /upload/1" ? upload.promise : undefined);
  const screen = (
    <DraftKeeper name="site" placeOf={() => 0}>
      <ServiceImagesEditor serviceId="1" />
    </DraftKeeper>
  );
  const view = await renderSite(screen);
  await expect.element(button("Add image")).toBeVisible();
  await choose(picture("1.png"), picture("2.png"));
  await expect.element(button("Uploading…")).toBeVisible();
  await view.unmount();
  await renderSite(screen);
  await expect.element(button("Uploading…")).toBeVisible();
  expect(doesReloadAsk()).toBe(true);
  upload.resolve();
  await expect.element(button("Add image")).toBeVisible();
  await expect.poll(() => document.querySelectorAll("[data-gallery-image]").length).toBe(2);
  await expect.poll(doesReloadAsk).toBe(false);
});

test("a picture whose upload lost its session is named to whoever has signed in again, and can be added", async () => {
  // Navigation does nothing during this test, and the hook is cleared afterwards so that it can't
  // reach the next one.
  setShellNavigate(() => {});
  onTestFinished(() => setShellNavigate(null));
  site.lists[IMAGES] = [];
  site.trouble = (request) =>
    request === "POST /media/sign-upload" ? Response.json({}, { status: 401 }) : undefined;
  const screen = (
    <DraftKeeper name="site" placeOf={() => 0}>
      <ServiceImagesEditor serviceId="1" />
    </DraftKeeper>
  );
  const view = await renderSite(screen);
  await expect.element(button("Add image")).toBeVisible();
  await choose(picture("1.png"));
  // Waits until the upload has given up. Leaving earlier would test an upload still running
  // instead of one that had failed.
  await expect.poll(doesReloadAsk).toBe(false);
  await view.unmount();
  site.trouble = () => undefined;
  await renderSite(screen);
  await expect.element(page.getByText("Not added: 1.png")).toBeVisible();
  await button("Try again").click();
  await expect.poll(() => images().length).toBe(1);
});

test("a gallery that can't be read isn't empty", async () => {
  site.trouble = (request) => (request === `GET ${IMAGES}` ? Response.json({}, { status: 500 }) : undefined);
  await renderSite(<ServiceImagesEditor serviceId="1" />);
  await toast("Could not load your site content.");
  await expect.element(page.getByText("No images yet.")).not.toBeInTheDocument();
  await expect.element(button("Add image")).not.toBeInTheDocument();
  site.trouble = () => undefined;
  await button("Reload").click();
  await expect.element(caption(1)).toHaveValue("Picture 2");
  await expect.element(page.getByText("—")).toBeVisible();
  loseAnswerTo("PATCH");
  await button("Restore image").click();
  // The site had restored the picture before the answer was lost, and the repeated request ends in
  // the ordinary message.
  await toast("Saved");
  // Picture 3 was stored with an empty caption, so once restored it is the third active row and
  // its field is empty.
  await expect.element(caption(2)).toHaveValue("");
});

test("captions go with a post's card only after a question", async () => {
  const dirty: boolean[] = [];
  await renderSite(<PostsEditor onDirtyChange={(isDirty) => dirty.push(isDirty)} />);
  await button("Edit").click();
  await caption().fill("Unsaved");
  await expect.poll(() => dirty.at(-1)).toBe(true);
  // Closing the card, pressing Edit again and starting a new post would each take the captions
  // away. Each has to ask, and keeping on must leave the text as it was.
  for (const leave of ["Collapse section", "Edit", "New post"]) {
    await button(leave).click();
    await button("Keep editing").last().click();
    await expect.element(caption()).toHaveValue("Unsaved");
  }
  await button("Collapse section").click();
  await button("Discard changes").click();
  await expect.poll(() => dirty.at(-1)).toBe(false);
  await button("Edit").click();
  await expect.element(caption()).toHaveValue("Picture 1");
});

test("captions of a service stay under its form, go with the gallery after a question, and outlive the screen", async () => {
  const screen = (
    <DraftKeeper name="site" placeOf={() => 0}>
      <ServicesEditor />
    </DraftKeeper>
  );
  const view = await renderSite(screen);
  await button("Examples gallery").click();
  await caption().fill("Unsaved");
  await button("Edit").click();
  // The service's form hides the gallery for a while but must not end it: after Cancel the unsaved
  // caption is there again.
  await expect.element(caption()).not.toBeVisible();
  await button("Cancel").click();
  await expect.element(caption()).toHaveValue("Unsaved");
  await view.unmount();

  await renderSite(screen);
  await expect.element(caption()).toHaveValue("Unsaved");
  for (const leave of ["Examples gallery", "Archive"]) {
    await button(leave).click();
    await button("Keep editing").last().click();
  }
  await expect.element(caption()).toHaveValue("Unsaved");
  await button("Examples gallery").click();
  await button("Discard changes").click();
  await expect.element(caption()).not.toBeInTheDocument();
  await button("Examples gallery").click();
  await expect.element(caption()).toHaveValue("Picture 1");
  // Hiding, leaving, coming back and discarding are all local. The site must not have received a
  // single write.
  expect(site.writes).toEqual([]);
});
