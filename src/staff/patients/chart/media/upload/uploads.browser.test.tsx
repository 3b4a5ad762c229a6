/*
 * These tests mount the uploader in a real browser over a scripted `fetch` and a small clinic held
 * in memory, and follow picked files from the check of their bytes to the stored record.
 * `openAlbum` builds that clinic, `pick` hands files to the page's file field, and `press` clicks
 * a button on a card. A test then breaks a step by answering a request itself or by replacing a
 * method of the clinic, and checks the cards, the requests and the stored items. The list of
 * uploads lives in page memory and outlasts a component, so it is forgotten before each test.
 * Pauses between tries run on a faked clock that the tests move forward.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { mediaMethods, type NewMedia } from "../../../../../data/api/clinic/media.ts";
import { signUpload } from "../../../../../data/api/clinic/sign-upload.ts";
import type { ClinicData } from "../../../../../data/clinic-data/clinic-data.ts";
import { findLosses } from "../../../../../data/page-losses.ts";
import { forgetPageMemory } from "../../../../../data/page-memory.ts";
import type { MediaItem, ProgressImage } from "../../../../../data/records/media.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { ApiNetworkError, unansweredWrites } from "../../../../../data/requests/api-fetch.ts";
import { handleAuthLost } from "../../../../../data/requests/auth-lost.ts";
import { json, type Sent, scriptFetch, status } from "../../../../../data/requests/fetch-fixture.ts";
import { setShellNavigate } from "../../../../../data/requests/session-hooks.ts";
import type { Lang } from "../../../../../shell/boot/language.ts";
import { renderStaff } from "../../../../workspace/staff-fixture.tsx";
import "../../../../../shell/boot/global.css";
import { PATIENT } from "../../chart-fixture.tsx";
import { MediaUploader } from "./MediaUploader.tsx";

// The list of uploads is kept in page memory, so cards and running uploads of the test before
// would otherwise turn up in the next one's album.
beforeEach(() => {
  forgetPageMemory();
  // `performance` has to be faked together with the timers: `goesOnAt` is compared with
  // `performance.now()`, and an upload whose clock stood still would not become due. `Date` stays
  // real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * `start` gives the first bytes, by which a file is judged, and `size` adds that many zero bytes
 * after them. No type is passed, so the name and the bytes are all there is to go by.
 */
const file = (name: string, start: BlobPart, size = 0) => new File([start, new Uint8Array(size)], name);
const PDF = "%PDF-1.7 ";
/**
 * The text "ftypisom" after the first four bytes is how an MP4 file begins. The 100 zero bytes
 * behind it hold no pictures.
 */
const film = (name = "clip.mp4") =>
  file(name, new Uint8Array([0, 0, 0, 24, ...new TextEncoder().encode("ftypisom")]), 100);

/** By width. Each is written once: while a page is still, the browser may take seconds for a JPEG. */
const written = new Map<number, Promise<Blob>>();

/**
 * The map keeps the promise and not the finished blob. Four calls at once for the same width
 * therefore share one encoding: the first stores its promise before it waits, and the other three
 * find it.
 */
async function photo(name = "smile.jpg", width = 900): Promise<File> {
  const blob = written.get(width) ?? writePhoto(width);
  written.set(width, blob);
  // A new `File` each time, so that equal bytes can be picked under different names.
  return new File([await blob], name, { type: "image/jpeg" });
}

async function writePhoto(width: number): Promise<Blob> {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width, height: 600 });
  const context = canvas.getContext("2d");
  if (context) {
    context.fillStyle = "#c96";
    context.fillRect(0, 0, width, 600);
    context.fillStyle = "#fff";
    context.fillRect(width / 4, 200, width / 2, 200);
  }
  return new Promise((done) => canvas.toBlob((blob) => done(blob as Blob), "image/jpeg"));
}

type Given = {
  lang?: Lang;
  /** Comes before the clinic's own answer, which counts when this is null. */
  answer?: (sent: Sent) => Response | Promise<Response> | null;
  /**
   * These replace methods for the mounted component alone. The `db` that `openAlbum` returns keeps
   * the default ones, so a replacement can call through to them, as the test of lost answers does.
   */
  db?: Partial<ClinicData>;
};

/** An album whose clinic keeps what arrives. */
async function openAlbum({ lang = "en", answer, db: calls }: Given = {}) {
  // What the clinic has on record. Tests get this very array and change it to play the server that
  // finishes a film or a colleague who removes one.
  const stored: MediaItem[] = [];
  // Keys of the files whose bytes have reached the storage. `recordMedia` refuses any other key.
  const arrived = new Set<string>();
  // The upload address and the key end in the same random part, so swapping the beginning turns
  // one into the other.
  const arrive = ({ url }: Sent) => void arrived.add(url.replace("https://files.example/", "clinic/"));
  const series: Id[] = [];
  const sent = scriptFetch(async (request) => {
    const scripted = await answer?.(request);
    // A scripted answer ends the request here, and a scripted rejection leaves even earlier. In
    // both cases the file doesn't count as arrived, unless the test calls `arrive` itself.
    if (scripted) return scripted;
    if (request.url.endsWith("/sign-upload")) {
      const key = crypto.randomUUID();
      return json({
        url: `https://files.example/${key}`,
        key: `clinic/${key}`,
        contentType: "image/webp",
        live: true,
      });
    }
    if (request.method === "PUT") arrive(request);
    // This answers the question that `look` asks about a film. A 404 for an item that is no longer
    // stored is what makes its card go away.
    if (isAboutRecord(request)) {
      const item = stored.find(({ id }) => request.url.endsWith(id));
      return item ? json(item) : status(404);
    }
    return new Response("");
  });
  // `signUpload` and `getMediaRecord` are the app's own and go through the scripted `fetch`, so
  // their requests can be made to fail. The other methods work on the arrays above.
  const db = {
    getPatient: async () => PATIENT,
    getMedia: vi.fn(async (id: Id) => stored.filter((item) => item.patientId === id)),
    getMediaRecord: mediaMethods.getMediaRecord,
    getProgressSeriesStatus: async () => ({ promotedMediaIds: series }),
    signUpload,
    recordMedia: vi.fn(async (fields: NewMedia): Promise<MediaItem> => {
      // A second call with the same key gets the item of the first. A retry after a lost answer
      // thus ends with one record.
      const known = stored.find(({ key }) => key === fields.key);
      if (known) return known;
      if (!arrived.has(fields.key)) throw new Error("/api/staff/media → 400");
      // Ids count up with the store: the first item is "m0", the second "m1". Several tests expect
      // these ids.
      const item = {
        ...{
          ...fields,
          id: `m${stored.length}`,
          caption: "",
          captionAr: "",
          sharedToPatient: false,
          segments: null,
        },
        ...{ thumbnailUrl: null, createdAt: "2025-03-08T22:30:00Z" },
      };
      stored.push(item);
      return item;
    }),
    addProgressSeriesImage: vi.fn(async (id: Id) => void series.push(id)),
  };
  // `calls` is spread last, so a test's own methods win over the defaults.
  const view = await renderStaff(<MediaUploader patientId="p1" />, {
    lang,
    db: { ...db, ...calls } as Partial<ClinicData>,
  });
  return { ...view, db, arrive, stored, sent, series };
}

/** Not by `userEvent.upload`, which sends the bytes on a long way round through the test runner. */
function pick(...files: File[]): void {
  const field = document.querySelector("input[type=file]") as HTMLInputElement;
  // A script can't build a `FileList` itself, but the one of a `DataTransfer` can be assigned to
  // the field.
  const picked = new DataTransfer();
  for (const each of files) picked.items.add(each);
  field.files = picked.files;
  // Setting `files` fires no event. This one has to bubble, because React listens at the root and
  // not at the field.
  field.dispatchEvent(new Event("change", { bubbles: true }));
}
const card = (name: string) => page.getByRole("group", { name });
/** At once. A press by the test runner takes a while, and the clock goes on: what broke off would no longer wait for it. */
async function press(name: string, button: string): Promise<void> {
  const found = card(name).getByRole("button", { name: button });
  // Cards appear after a delay, since `add` reads the bytes of all picked files before it puts
  // them into the list.
  await expect.element(found).toBeVisible();
  (found.element() as HTMLElement).click();
}
/**
 * `fetch` rejects with a `TypeError` when no answer comes at all, unlike an answer with an error
 * status.
 */
const lost = () => Promise.reject(new TypeError("Failed to fetch"));
const isAboutRecord = ({ method, url }: Sent) => method === "GET" && url.includes("/api/staff/media/");
/** After it, what broke off once goes on by itself, and a finished card is gone. */
const twoSecondsPass = () => vi.advanceTimersByTimeAsync(2000);

test("files are judged by their bytes and their size, and nothing of a refused one is sent", async () => {
  const { sent } = await openAlbum();
  // One file for each reason: another known format behind the name, contents of no image, no
  // contents, an ending that isn't accepted, and 11 MB where 10 are allowed. The last file is a
  // good one.
  pick(
    file("scan.jpg", PDF),
    file("letter.jpg", "Dear colleague"),
    file("empty.raw", ""),
    file("report.docx", "PK"),
    file("long.pdf", PDF, 11 * 1024 ** 2),
    await photo("fine.jpg"),
  );
  for (const [name, why] of [
    ["scan.jpg", "This file is named JPEG but its contents are PDF — refused."],
    ["letter.jpg", "This file is named JPEG but its contents are not JPEG — refused."],
    ["empty.raw", "This file can’t be read. Pick it again."],
    ["report.docx", ".docx isn’t a format this album accepts."],
    ["long.pdf", "Report over 10 MB — reports are capped at 10 MB each."],
  ] as const) {
    await expect.element(card(name)).toMatchTextContent(why);
    await expect.element(card(name).getByRole("button", { name: "Retry" })).not.toBeInTheDocument();
  }
  // The button counts one of the six files, so the refused ones are left out of an upload of
  // everything.
  await expect.element(page.getByRole("button", { name: "Upload 1" })).toBeVisible();
  // This holds for the good file as well: it is made smaller on the device, and nothing is sent
  // before somebody presses.
  expect(sent).toEqual([]);
});

test("a card says how its picture is kept", async () => {
  await openAlbum();
  pick(await photo("smile.jpg"), file("turns.gif", "GIF89a"));
  await expect.element(card("smile.jpg")).toMatchTextContent("WebP, ≤1920px");
  await expect.element(card("turns.gif")).toMatchTextContent("GIF, kept as it is");
});

test("an upload shows its progress and gives way to the stored picture without a gap or a double", async () => {
  const arrival = Promise.withResolvers<null>();
  // The upload hangs on this promise. When it resolves to null, the clinic's own answer follows
  // and the file counts as arrived.
  const answer = ({ method }: Sent) => (method === "PUT" ? (arrival.promise as Promise<never>) : null);
  // Both spies let the real functions run and just note the addresses.
  const made = vi.spyOn(URL, "createObjectURL");
  const released = vi.spyOn(URL, "revokeObjectURL");
  const { stored } = await openAlbum({ answer });
  // Wider than the 1920 pixels at which pictures are kept, so it has to be scaled down.
  pick(await photo("smile.jpg", 4000));
  await press("smile.jpg", "Upload");
  // While the answer to the upload is outstanding the bar stands at 99, not at 100.
  await expect
    .element(page.getByRole("progressbar", { name: "smile.jpg" }))
    .toHaveAttribute("aria-valuenow", "99");

  // Notes how many cards there are after each change of the page. A gap between the upload's card
  // and the stored picture would add a 0, a moment with both would add a 2.
  const counts = new Set<number>();
  const watch = new MutationObserver(() => counts.add(document.querySelectorAll("[data-media-card]").length));
  watch.observe(document.body, { childList: true, subtree: true });
  arrival.resolve(null);
  await expect.element(card("smile.jpg")).toMatchTextContent("Ready");
  await twoSecondsPass();
  // The card of an upload carries an id that begins with "c_". "m0" shows that the stored item has
  // taken its place, which happens 1500 ms after "Ready".
  await expect
    .poll(() => document.querySelector("[data-media-card]")?.getAttribute("data-media-card"))
    .toBe("m0");
  watch.disconnect();
  expect([...counts]).toEqual([1]);
  expect(stored).toMatchObject([{ patientId: "p1", type: "image", lane: "general", status: "ready" }]);
  const addresses = made.mock.results.map(({ value }) => value);
  expect(addresses).not.toEqual([]);
  // The lists are compared in full, so an address that is released twice fails here just like one
  // that is kept. The order of release doesn't matter.
  await expect.poll(() => released.mock.calls.flat().toSorted()).toEqual(addresses.toSorted());
});

test.each(["the address", "the file", "the file that arrived", "the record", "the place in the series"])(
  "when the answer to %s is lost, a retry goes on there and stores one file",
  async (step) => {
    // A request for an address is sent again by itself.
    let left = step === "the address" ? 2 : 1;
    // The count goes down for the chosen step alone. With 2 left, the first two matching requests
    // are lost and the third, at 0, gets through.
    const loses = (isStep: boolean) => isStep && left-- > 0;
    const { db, arrive, stored, sent, series } = await openAlbum({
      answer: (request) => {
        const { method, url } = request;
        const isStep =
          step === "the address"
            ? url.endsWith("/sign-upload")
            : step.startsWith("the file") && method === "PUT";
        if (!loses(isStep)) return null;
        // The bytes reach the storage and just the answer is lost, so the retry must find the file
        // there instead of sending it again.
        if (step === "the file that arrived") arrive(request);
        return lost();
      },
      db: {
        // The item is stored before the failure, as when the clinic's answer gets lost. An
        // `ApiNetworkError` is among the failures after which an upload goes on by itself.
        recordMedia: async (fields) => {
          const item = await db.recordMedia(fields);
          if (loses(step === "the record")) throw new ApiNetworkError("/media", false, null);
          return item;
        },
        // By now the upload has its record, so the next `run` skips storing and goes straight to
        // the series.
        addProgressSeriesImage: async (id) => {
          await db.addProgressSeriesImage(id);
          if (loses(step === "the place in the series")) throw new ApiNetworkError("/images", false, null);
          return {} as ProgressImage;
        },
      },
    });
    pick(await photo());
    await press("smile.jpg", "Progress series");
    await press("smile.jpg", "Upload");
    await expect.element(card("smile.jpg")).toMatchTextContent("The upload goes on by itself.");
    await press("smile.jpg", "Retry");
    await expect.element(card("smile.jpg")).toMatchTextContent("Ready");
    // A set, because the retry of the last step adds "m0" to the series a second time. What counts
    // is that no other id is there.
    expect([stored.length, new Set(series)]).toEqual([1, new Set(["m0"])]);
    const puts = sent.filter(({ method }) => method === "PUT");
    // The bytes are sent twice only where they were really lost. In the other cases the upload
    // broke off before the file was sent or after it had arrived.
    expect(puts).toHaveLength(step === "the file" ? 2 : 1);
    // Also after a loss the file goes to the same address, which is kept among the finished steps
    // in `done`.
    expect(new Set(puts.map(({ url }) => url)).size).toBe(1);
  },
);

test("an address that has run out is replaced, unless the file had arrived there", async () => {
  let tries = 0;
  const answer = ({ method }: Sent) => {
    // `||` stops at the first true side, so `tries` counts the PUT requests and no others. The
    // first is lost, the second gets a 403, and from the third on the clinic answers.
    if (method !== "PUT" || ++tries > 2) return null;
    return tries === 1 ? lost() : new Response("", { status: 403 });
  };
  const { db, stored } = await openAlbum({ answer });
  pick(await photo());
  await press("smile.jpg", "Upload");
  await press("smile.jpg", "Retry");
  await expect.element(card("smile.jpg")).toMatchTextContent("Ready");
  // Three uploads and two attempts to record: one is refused because nothing has arrived under the
  // old key, the other follows the third upload and stores the item.
  expect([tries, db.recordMedia.mock.calls.length, stored.length]).toEqual([3, 2, 1]);
});

test.each([
  [
    "that a proxy refuses",
    () => new Response("<html>", { status: 413 }),
    0,
    "This is too large for the clinic’s server.",
  ],
  ["that gets lost each time", lost, 4, "The clinic can be reached, but this file doesn’t get through."],
] as const)(
  "a file %s isn't tried for ever, and no longer counts as on its way",
  async (_which, answer, retries, words) => {
    const { sent } = await openAlbum({ answer: ({ method }) => (method === "PUT" ? answer() : null) });
    pick(await photo());
    await press("smile.jpg", "Upload");
    // `press` waits until the button is there, so each try has failed before the next begins. A
    // 413 is not a failure that passes, hence the card shows its reason without any retry.
    for (let left = retries; left > 0; left--) await press("smile.jpg", "Retry");
    await expect.element(card("smile.jpg")).toMatchTextContent(words);
    // The last retry only finds that the file hasn't arrived.
    expect(sent.filter(({ method }) => method === "PUT")).toHaveLength(retries || 1);
    // `run` settles an upload once its failure is one that doesn't go on by itself. Otherwise the
    // app would go on warning of unsent work.
    await expect.poll(unansweredWrites).toEqual([]);
  },
);

test("an upload that broke off while the app was in the background goes on when somebody is back", async () => {
  // While the page counts as hidden, the regular look for uploads that are due rests.
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  let tries = 0;
  const { stored } = await openAlbum({
    answer: ({ method }) => (method === "PUT" && ++tries === 1 ? lost() : null),
  });
  pick(await photo());
  await press("smile.jpg", "Upload");
  await expect.element(card("smile.jpg")).toMatchTextContent("The upload goes on by itself.");
  hidden.mockRestore();
  // The replaced getter fires no event, so the return to the page has to be announced by hand.
  document.dispatchEvent(new Event("visibilitychange"));
  await twoSecondsPass();
  await expect.poll(() => stored.length).toBe(1);
});

test.each(["sign-upload", "files.example"])(
  "an upload goes on by itself after a 503 from %s, also when the device's clock is set back",
  async (place) => {
    // A request for an address is sent again by itself.
    let left = place === "sign-upload" ? 2 : 1;
    const { stored } = await openAlbum({
      answer: ({ url }) => {
        // Requests to other places pass without using up the count, since `left` goes down only
        // when the address matches.
        if (!url.includes(place) || left-- <= 0) return null;
        return new Response("", { status: 503 });
      },
    });
    pick(await photo());
    await press("smile.jpg", "Upload");
    await expect.element(card("smile.jpg")).toMatchTextContent("The upload goes on by itself.");
    // The wall clock jumps far back. The pause is measured with `performance.now()`, so the upload
    // still becomes due after two seconds.
    vi.spyOn(Date, "now").mockReturnValue(0);
    await twoSecondsPass();
    await expect.poll(() => stored.length, { timeout: 5000 }).toBe(1);
  },
);

test("uploads that lose the session go on after the next sign-in, and hold up no others", async () => {
  const { db, stored } = await openAlbum();
  // One more than the three uploads that may run at once, so the fourth has to wait for a turn.
  const names = ["one.jpg", "two.jpg", "three.jpg", "four.jpg"];
  pick(...(await Promise.all(names.map((name) => photo(name)))));
  // Requests that find the session lost are never answered.
  const record = db.recordMedia.getMockImplementation();
  db.recordMedia.mockImplementation(() => new Promise(() => {}));
  await page.getByRole("button", { name: "Upload 4" }).click();
  // Three calls hang and hold all the turns; the fourth file isn't stored until one of them comes
  // free.
  await expect.poll(() => db.recordMedia.mock.calls.length).toBe(3);
  setShellNavigate(() => {});
  // The working method is back before the session is lost, so that the next tries succeed.
  db.recordMedia.mockImplementation(record as NonNullable<typeof record>);
  await handleAuthLost();
  await twoSecondsPass();
  // Reaching four needs the three hanging uploads to give up their turns and to go on later,
  // besides the one that waited.
  await expect.poll(() => stored.length, { timeout: 10_000 }).toBe(4);
});

test("a picture goes to the patient for whom it was picked, whoever is open when it arrives", async () => {
  const arrival = Promise.withResolvers<null>();
  // The uploads of both patients hang on the same promise and arrive together.
  const answer = ({ method }: Sent) => (method === "PUT" ? (arrival.promise as Promise<never>) : null);
  const { show, stored } = await openAlbum({ answer });
  pick(await photo("first.jpg"), await photo("unsent.jpg"));
  await press("first.jpg", "Upload");
  await show(<MediaUploader patientId="p2" />);
  await expect.element(card("first.jpg")).not.toBeInTheDocument();
  pick(await photo("second.jpg"));
  await press("second.jpg", "Upload");

  await show(<MediaUploader patientId="p1" />);
  await expect.element(card("first.jpg").getByRole("progressbar")).toBeVisible();
  await expect.element(card("unsent.jpg")).toBeVisible();
  // The second patient's album is open when the first one's picture arrives, so a mix-up of the
  // two would show in `stored`.
  await show(<MediaUploader patientId="p2" />);
  arrival.resolve(null);
  // Sorted, since either of the two may be recorded first.
  await expect.poll(() => stored.map(({ patientId }) => patientId).sort()).toEqual(["p1", "p2"]);
  await twoSecondsPass();
  await expect.poll(() => document.querySelectorAll("[data-media-card]").length).toBe(1);
});

test.each([
  ["closes", <MediaUploader key="" patientId="p1" isOpen={false} />],
  ["leaves", <p key="">Another screen</p>],
])(
  "whoever %s the album with files that aren't uploaded is told, can upload them from there, and is asked before they are lost",
  async (_how, next) => {
    const { show, stored } = await openAlbum();
    // Two files that can be uploaded and one that is refused. `isLeft` leaves out the refused one,
    // hence 2 in the message and two entries in `findLosses`.
    pick(await photo("first.jpg"), file("plan.pdf", PDF), file("report.docx", "PK"));
    await expect.element(card("report.docx")).toBeVisible();
    await show(next);
    const message = page
      .getByRole("status")
      .filter({ hasText: "2 files for Ali Hassan aren’t uploaded yet." });
    await expect.element(message).toBeVisible();
    expect(findLosses()).toMatchObject([{ what: "file" }, { what: "file" }]);

    // Another patient's album is open while the message is pressed. Both files must still go to
    // the patient for whom they were picked.
    await show(<MediaUploader patientId="p2" />);
    await expect.element(page.getByText("Nothing is stored here yet.")).toBeVisible();
    expect(stored).toEqual([]);
    await message.getByRole("button", { name: "Upload" }).click();
    await expect.poll(() => stored.map(({ patientId }) => patientId)).toEqual(["p1", "p1"]);
    await expect.poll(findLosses).toEqual([]);
    // What no album takes goes with its album.
    await show(<MediaUploader patientId="p1" />);
    await expect.element(card("plan.pdf")).toBeVisible();
    await expect.element(card("report.docx")).not.toBeInTheDocument();
  },
);

test("on a bad line the message about files that were left counts those that still are, and its button says to keep the app open", async () => {
  // Holds back the patient's name, without which the message can't be written, so that the list
  // can change in the meantime.
  const name = Promise.withResolvers<typeof PATIENT>();
  const { show } = await openAlbum({ db: { getPatient: () => name.promise }, answer: lost });
  pick(await photo("first.jpg"), await photo("second.jpg"));
  await expect.element(card("second.jpg")).toBeVisible();
  await show(<p key="">Another screen</p>);
  await show(<MediaUploader patientId="p1" />);
  // Two files were left when the album closed, and one is cancelled before the name arrives. The
  // message has to count at the moment it appears and say 1.
  await press("first.jpg", "Cancel");
  name.resolve(PATIENT);
  const message = page.getByRole("status").filter({ hasText: "1 file for Ali Hassan isn’t uploaded yet." });
  await expect.element(message).toBeVisible();

  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await message.getByRole("button", { name: "Upload" }).click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Keep the app open.");
});

test("after a sign-out nothing is left, and a broken upload doesn't go on in the next person's name", async () => {
  const broken = ({ method, before }: Sent) => (method === "PUT" && before === 0 ? lost() : null);
  const first = await openAlbum({ answer: broken });
  pick(await photo("first.jpg"), await photo("unsent.jpg"));
  await press("first.jpg", "Upload");
  await expect.element(card("first.jpg")).toMatchTextContent("The upload goes on by itself.");
  // A sign-out asks first, because it loses the photos.
  expect(unansweredWrites()).toHaveLength(1);
  expect(findLosses()).toContainEqual(expect.objectContaining({ what: "file" }));
  // Taking the page down isn't enough, since uploads live on without it. Forgetting the page
  // memory is what ends the list and settles its uploads.
  await first.unmount();
  forgetPageMemory();
  // Polled, because a settled promise is noticed a moment later, while the losses are gone at
  // once.
  await expect.poll(unansweredWrites).toEqual([]);
  expect(findLosses()).toEqual([]);

  const next = await openAlbum({ answer: broken });
  await expect.element(page.getByText("Nothing is stored here yet.")).toBeVisible();
  pick(await photo("next.jpg"));
  await press("next.jpg", "Upload");
  await expect.element(card("next.jpg")).toMatchTextContent("The upload goes on by itself.");
  await twoSecondsPass();
  // This one broke off later, so the first would have gone on before it.
  await expect.poll(() => next.stored.length).toBe(1);
  expect(first.stored).toEqual([]);
  // The lost try and the one that went on by itself. A third request would come from the upload of
  // the person before.
  expect(next.sent.filter(({ method }) => method === "PUT")).toHaveLength(2);
});

test.each([
  ["en", "Upload", "Storage full — 10.5 / 10.0 GB"],
  ["ar", "رفع", "التخزين ممتلئ — 10.5 / 10.0 GB"],
] as const)("a refusal is told in the reader's language: %s", async (lang, upload, words) => {
  // The amounts are told in units of 10⁹ bytes, so 10.5e9 reads 10.5. Units of 1024³ would give
  // 9.8 and 9.3.
  const full = { usedBytes: 10.5e9, quotaBytes: 10e9 };
  // Status 507 isn't among those that pass by themselves, so the card tells the refusal at once.
  await openAlbum({ lang, answer: ({ url }) => (url.endsWith("/sign-upload") ? json(full, 507) : null) });
  pick(await photo());
  await press("smile.jpg", upload);
  await expect
    .poll(() => card("smile.jpg").element().querySelector("p:last-of-type")?.textContent)
    .toBe(words);
});

test("whoever has closed the album is told whose file was refused", async () => {
  const arrival = Promise.withResolvers<Response>();
  const { show } = await openAlbum({ answer: ({ method }) => (method === "PUT" ? arrival.promise : null) });
  pick(await photo());
  await press("smile.jpg", "Upload");
  // Leaves the album only when the upload is on its way, so that its failure comes after the card
  // is gone.
  await expect.element(page.getByRole("progressbar")).toBeVisible();
  await show(<p>Another screen</p>);
  // The disk has become full since the address was given.
  arrival.resolve(json({ error: "disk_full" }, 507));
  await expect
    .element(page.getByText("A file for Ali Hassan was not uploaded. The server’s disk is full"))
    .toBeVisible();
});

test("a failure that a card shows isn't told again, also when the closed album has the same card", async () => {
  // A spy, because looking up the name is the first sign that a message is being prepared.
  const getPatient = vi.fn(async () => PATIENT);
  const { show } = await openAlbum({
    answer: ({ url }) => (url.endsWith("/sign-upload") ? json({}, 507) : null),
    db: { getPatient },
  });
  // Two albums of one patient share the same list. `pick` uses the first file field on the page,
  // which is in the hidden album, and `card` finds the visible one, because roles skip what is
  // hidden.
  await show(
    <>
      <div hidden>
        <MediaUploader patientId="p1" />
      </div>
      <MediaUploader patientId="p1" />
    </>,
  );
  pick(await photo());
  await press("smile.jpg", "Upload");
  await expect.element(card("smile.jpg")).toMatchTextContent("Storage full");
  // The message would name the patient.
  expect(getPatient).not.toHaveBeenCalled();
});

test("a picture can go to the progress series too, and a refusal there is told", async () => {
  const { db, series } = await openAlbum();
  pick(await photo("one.jpg"));
  await press("one.jpg", "Progress series");
  await press("one.jpg", "Upload");
  await expect.poll(() => series).toEqual(["m0"]);
  // A 501 won't pass by itself, so `addToSeries` notes the refusal for this patient and lets the
  // upload finish. The file is stored even so.
  db.addProgressSeriesImage.mockRejectedValueOnce(new Error("/api/staff/progress-images → 501"));
  pick(await photo("two.jpg"));
  await press("two.jpg", "Progress series");
  await press("two.jpg", "Upload");
  await expect
    .element(page.getByRole("alert"))
    .toMatchTextContent("Progress series isn’t set up on this clinic yet.");
  await expect.element(card("two.jpg")).toMatchTextContent("Ready");
  // The next one's success doesn't hide that this one is missing there.
  pick(await photo("three.jpg"));
  await press("three.jpg", "Progress series");
  await press("three.jpg", "Upload");
  // "m1" is missing: it is the second picture, which is stored but was refused by the series.
  await expect.poll(() => series).toEqual(["m0", "m2"]);
  await expect.element(page.getByRole("alert")).toBeVisible();
});

test("a film stays as it was filmed, unless somebody wants it smaller", async () => {
  const { stored } = await openAlbum();
  pick(film("whole.mp4"), film("small.mp4"));
  await expect.element(card("whole.mp4")).toMatchTextContent("Original size & length, no transcode.");
  await press("whole.mp4", "Upload");
  await expect.element(card("whole.mp4")).toMatchTextContent("Ready");
  // A film in full length is recorded as ready, so its card passes over "Processing…".
  expect(stored[0]).toMatchObject({ status: "ready", videoMode: { mode: "full" } });

  await press("small.mp4", "Optimize");
  await expect.element(card("small.mp4")).toMatchTextContent("Transcoded after upload — no caps.");
  await press("small.mp4", "480p");
  await card("small.mp4").getByRole("checkbox", { name: "Split into sections" }).click();
  await press("small.mp4", "Upload");
  await expect.element(card("small.mp4")).toMatchTextContent("Processing…");
  expect(stored[1]?.videoMode).toEqual({ mode: "optimize", quality: "480p", split: true });
  // Closing the page loses nothing now.
  expect(unansweredWrites()).toEqual([]);

  const segments = [1, 2].map((part) => ({ part, key: `clinic/${part}` }));
  // Plays the server that has finished the film. The next question, which comes within 700 ms,
  // gets this new item.
  stored[1] = { ...(stored[1] as MediaItem), status: "ready", bytes: 2048, segments };
  await vi.advanceTimersByTimeAsync(700);
  await expect.element(card("small.mp4")).toMatchTextContent("Ready");
  await twoSecondsPass();
  const inAlbum = () => document.querySelector("[data-media-card=m1]")?.textContent;
  // The text of neighbouring elements runs together without spaces: "Part 2" followed by "2 KB",
  // for 2048 bytes, reads "Part 22 KB".
  await expect.poll(inAlbum).toMatch(/Part 1Part 22 KB/);
});

test.each([
  ["is lost", () => new Promise<never>(() => {})],
  ["finds the clinic in trouble", () => status(500)],
])("a film that takes long becomes ready also when a question about it %s", async (_how, fails) => {
  const { sent, stored } = await openAlbum({
    // The first two questions fail. One that gets no answer must end at some time, because `look`
    // asks nothing new about a film while a question is on its way.
    answer: (request) => (isAboutRecord(request) && request.before < 2 ? fails() : null),
  });
  pick(film());
  await press("clip.mp4", "Optimize");
  await press("clip.mp4", "Upload");
  await expect.element(card("clip.mp4")).toMatchTextContent("Processing…");
  // Ten minutes at one question every 700 ms would be about 857, so the limit of 200 shows that
  // the pauses grow.
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  // Not every 700 ms: the line may be weak.
  expect(sent.filter(isAboutRecord).length).toBeLessThan(200);
  stored[0] = { ...(stored[0] as MediaItem), status: "ready" };
  await vi.advanceTimersByTimeAsync(7000);
  await expect.element(page.getByPlaceholder("Add a caption…")).toBeVisible();
});

test("a film that a colleague removes before it is ready is gone here too", async () => {
  const { stored } = await openAlbum();
  pick(film());
  await press("clip.mp4", "Optimize");
  await press("clip.mp4", "Upload");
  await expect.element(card("clip.mp4")).toMatchTextContent("Processing…");
  // The item is gone from the clinic, so the next question gets a 404, on which `look` removes the
  // card.
  stored.pop();
  await vi.advanceTimersByTimeAsync(700);
  await expect.element(page.getByText("Nothing is stored here yet.")).toBeVisible();
});

test("a film from another device becomes ready by itself, although the clinic was away for a while", async () => {
  const { show, db, stored } = await openAlbum();
  pick(film());
  await press("clip.mp4", "Optimize");
  await press("clip.mp4", "Upload");
  await expect.element(card("clip.mp4")).toMatchTextContent("Processing…");
  // Without the list nothing here knows of the upload any more. As on another device, the film is
  // known just from the album that the clinic returns.
  forgetPageMemory();
  await show(<p>Another device</p>);
  await show(<MediaUploader patientId="p1" />);
  await expect.element(page.getByText("Processing…")).toBeVisible();
  // One reading of the album fails while the film is still being processed. The film becomes ready
  // after that, so a later reading has to find it.
  db.getMedia.mockRejectedValueOnce(new ApiNetworkError("/media", false, null));
  await vi.advanceTimersByTimeAsync(10_000);
  stored[0] = { ...(stored[0] as MediaItem), status: "ready" };
  await vi.advanceTimersByTimeAsync(10_000);
  await expect.element(page.getByPlaceholder("Add a caption…")).toBeVisible();
});

test("a dropped file is picked", async () => {
  await openAlbum();
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(file("plan.pdf", PDF));
  const zone = page.getByRole("button", { name: "Upload media" }).element();
  // A made-up event does not bubble unless told to, and React's listener at the root would miss
  // it.
  zone.dispatchEvent(new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true }));
  await expect.element(card("plan.pdf")).toBeVisible();
});

test("a phone's camera is asked for by its own button, and files are not limited to pictures afterwards", async () => {
  await openAlbum();
  const field = document.querySelector("input[type=file]") as HTMLInputElement;
  const asked: (string | null)[][] = [];
  field.addEventListener("click", (event) => {
    event.preventDefault();
    asked.push([field.accept.slice(0, 10), field.getAttribute("capture")]);
  });
  // Hidden here, where there is a mouse.
  (page.getByText("Take a photo").element() as HTMLElement).click();
  // The same field serves both buttons, so the limits set for the camera must be lifted before
  // this click.
  await page.getByRole("button", { name: "Upload media" }).click();
  expect(asked).toEqual([
    ["image/*", "environment"],
    ["image/jpeg", null],
  ]);
});
