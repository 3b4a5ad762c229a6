/*
 * Runs the logo card in a real browser against scripted answers to its requests. `open` renders it
 * and returns the list of what was sent, `choose` stands for picking a file, and the tests then
 * wait for what the preview, the buttons and the alert show. They cover who may change the logo,
 * refusals at the different steps of an upload, answers that come late or get lost, and a logo
 * that can't be read. Most wait for the first logo or the initial before they act, so that the
 * card already knows what it starts from.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { markReachable, markUnreachable } from "../../../data/offline/sync-status.ts";
import { json, lines, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { ClinicLogoCard } from "./ClinicLogoCard.tsx";

const LOGO = "/api/staff/clinic-logo";
/**
 * A tiny picture that loads without a request. Its colour tells one logo from another by `src`
 * alone.
 */
const drawn = (colour: string) =>
  `data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9' fill='${colour}'/>`;
const OWNER: Given = { session: { isSuperAdmin: true } };

/** Opens the card of a clinic with this logo. The other answers are given by method, that to the upload as "file". */
async function open(
  logoUrl: string | null,
  given: Given = OWNER,
  answers: Record<string, () => Response | Promise<Response>> = {},
) {
  const sent = scriptFetch(({ method, url }) => {
    // A request to another address than the logo's counts as "file", whatever its method: the
    // upload itself, but also what is sent for the app's icons.
    const answer = answers[url === LOGO ? method : "file"];
    // What has no answer of its own gets the current logo as a success. A test therefore scripts
    // just the steps it is about.
    return answer?.() ?? json({ logoUrl });
  });
  const { show } = await renderStaff(<ClinicLogoCard />, given);
  // `leave` puts something else in the card's place, which unmounts it as leaving the settings
  // would.
  return { sent, leave: () => show(<p>Home</p>) };
}

const preview = () => document.querySelector("[data-clinic-logo-preview]");
const imageShown = () => preview()?.querySelector("img")?.getAttribute("src");
const button = (name: string) => page.getByRole("button", { name });
const alert = page.getByRole("alert");

/**
 * Sets the files by script, which passes by both the `accept` filter and a disabled button. So a
 * test can hand over a GIF, or a second file during an upload.
 */
function choose(type = "image/png", content: BlobPart = "logo") {
  const input = document.querySelector("[data-clinic-logo-file]") as HTMLInputElement;
  const chosen = new DataTransfer();
  chosen.items.add(new File([content], "logo", { type }));
  input.files = chosen.files;
  input.dispatchEvent(new Event("change", { bubbles: true }));
  // The card has to empty the input while it handles the event. Otherwise choosing the same file
  // again would fire no "change", and a failed upload couldn't be tried again with it.
  expect(input.value).toBe("");
}

test.each([
  ["isSuperAdmin", "receptionist"],
  ["isContentAdmin", "clinician"],
] as const)("who has %s may change the logo, whatever the role they look through", async (flag, role) => {
  await open(null, { session: { [flag]: true, role } });
  await expect.element(button("Upload logo")).toBeVisible();
  await expect.element(page.getByRole("note")).not.toBeInTheDocument();
});

test("everybody else sees the logo and reads who may change it", async () => {
  await open(drawn("red"), { lang: "ar" });
  await expect.poll(imageShown).toBe(drawn("red"));
  await expect
    .element(page.getByRole("note"))
    .toMatchTextContent("يمكن لمالك العيادة أو مسؤول المحتوى المُعيَّن فقط تغيير الشعار.");
  expect(page.getByRole("button").elements()).toEqual([]);
});

test("a logo that can't be shown gives way to the initial, and can still be removed", async () => {
  // The address is there but the picture is broken, so the preview falls back to the initial while
  // Remove stays.
  await open("data:image/png,broken");
  await expect.poll(() => preview()?.textContent).toBe("N");
  await expect.element(button("Change logo")).toBeVisible();
  await button("Remove").click();
  // The Remove button that had the focus is gone, so the focus has to move to the one that is
  // left.
  await expect.element(button("Upload logo")).toHaveFocus();
  await expect.element(button("Remove")).not.toBeInTheDocument();
});

test("a refused removal leaves the logo, and its message goes with the next action", async () => {
  await open(drawn("red"), OWNER, { DELETE: () => status(409) });
  await button("Remove").click();
  await expect.element(alert).toMatchTextContent("Could not remove — please try again.");
  await expect.element(button("Remove")).toHaveFocus();
  expect(imageShown()).toBe(drawn("red"));
  // A type that isn't accepted brings its own message, which takes the place of the one about the
  // removal.
  choose("image/gif");
  await expect.element(alert).toMatchTextContent("Unsupported file type — use JPG, PNG or WEBP.");
});

test.each([["file"], ["PUT"]])(
  "the clinic's own reason is shown when it refuses the picture (%s)",
  async (step) => {
    const signed = { url: "https://files.example/1", mediaId: "m1" };
    const words = { messageEn: "Choose a smaller one.", messageAr: "اختر صورة أصغر." };
    // `step` is the request that is refused: "file" is the sending of the picture, "PUT" the
    // request to the clinic that follows it. Both have to lead to the clinic's own words.
    await open(null, OWNER, { POST: () => json(signed), [step]: () => json(words, 415) });
    await expect.poll(() => preview()?.textContent).toBe("N");
    // On a phone the button may be the last thing on the screen.
    await page.viewport(390, 150);
    choose();
    await expect.element(alert).toMatchTextContent(words.messageEn);
    await expect.element(alert).toBeInViewport();
  },
);

test.each([
  [() => status(403), "Only the clinic owner or an assigned content admin can change the logo."],
  [() => status(507), "Could not upload — please try again."],
  [
    () => {
      // This is how `fetch` fails when there is no connection: it rejects, with no status to go
      // by.
      throw new TypeError("Failed to fetch");
    },
    "Could not upload — please try again.",
  ],
])("a failed upload says why and leaves the card without a logo (%#)", async (answer, says) => {
  await open(null, OWNER, { POST: answer });
  await expect.poll(() => preview()?.textContent).toBe("N");
  choose();
  await expect.element(alert).toMatchTextContent(says);
  expect(preview()?.textContent).toBe("N");
  await expect.element(button("Upload logo")).toBeEnabled();
});

test("one upload runs at a time, and the new logo shows when it is done", async () => {
  // Holds back the answer to the file, so the card stays busy until the test lets it go.
  const arrived = Promise.withResolvers<Response>();
  const { sent } = await open(drawn("red"), OWNER, {
    POST: () => json({ url: "/put", mediaId: "m1" }),
    file: () => arrived.promise,
    PUT: () => json({ logoUrl: drawn("blue") }),
  });
  await expect.poll(imageShown).toBe(drawn("red"));
  choose();
  await expect.element(button("Change logo")).toBeDisabled();
  choose();
  arrived.resolve(status(200));
  await expect.poll(imageShown).toBe(drawn("blue"));
  // One POST and one pair of PUTs: the second choice sent nothing.
  expect(lines(sent)).toEqual([`GET ${LOGO}`, `POST ${LOGO}`, "PUT /put", `PUT ${LOGO}`]);
});

test("the icons of the clinic's app follow its new logo", async () => {
  const uploaded = () => json({ url: "/put", mediaId: "m1" });
  // The same answer serves the logo's upload and the requests for the icons, so "m1" is the id on
  // both sides.
  const { sent } = await open(null, OWNER, { POST: uploaded, file: uploaded });
  // The icons need a picture that can be decoded, and the usual content of `choose` is just the
  // word "logo".
  const logo = new OffscreenCanvas(9, 9);
  // Some browsers refuse to turn a canvas into a blob before it has a context.
  logo.getContext("2d");
  choose("image/png", await logo.convertToBlob());
  await expect.poll(() => lines(sent)).toContain("PATCH /api/staff/site-content/brand");
  const icons = { iconMedia: { i192: "m1", i512: "m1" } };
  expect(JSON.parse(String(sent.at(-1)?.init?.body))).toEqual(icons);
});

test("an upload that fails after somebody has left the settings is told all the same", async () => {
  const answer = Promise.withResolvers<Response>();
  const { leave } = await open(null, OWNER, { POST: () => answer.promise });
  choose();
  // The card is gone before the answer comes, so the message is looked for on the whole page and
  // not in the card's alert.
  await leave();
  answer.resolve(status(507));
  await expect.element(page.getByText("Could not upload — please try again.")).toBeVisible();
});

test("back online, the card shows the new logo, even if the answer to its upload was lost", async () => {
  let logoUrl = drawn("red");
  // The clinic has stored the new logo, but the card hears of a failure.
  const lost = () => {
    logoUrl = drawn("blue");
    throw new TypeError("Failed to fetch");
  };
  const signed = () => json({ url: "/put", mediaId: "m1" });
  await open(null, OWNER, { GET: () => json({ logoUrl }), POST: signed, PUT: lost });
  await expect.poll(imageShown).toBe(drawn("red"));
  choose();
  await expect.element(alert).toMatchTextContent("Could not upload — please try again.");
  // Going offline and back makes the card read the logo again. It finds another one than before,
  // which disproves the message about the failed upload.
  markUnreachable();
  markReachable();
  await expect.poll(imageShown).toBe(drawn("blue"));
  await expect.element(alert).not.toBeInTheDocument();
});

test("a logo that can't be read isn't called missing, and is there at the next attempt", async () => {
  // `GET` calls this variable anew at each request, so assigning another answer changes what Retry
  // gets.
  let answer = () => status(500);
  await open(null, OWNER, { GET: () => answer() });
  await expect.element(alert).toMatchTextContent("The clinic’s logo could not be read.");
  // Neither a picture nor the initial: the initial would claim that the clinic has no logo.
  expect(preview()?.textContent).toBe("");
  answer = () => json({ logoUrl: drawn("red") });
  await button("Retry").click();
  await expect.poll(imageShown).toBe(drawn("red"));
  await expect.element(alert).not.toBeInTheDocument();
});
