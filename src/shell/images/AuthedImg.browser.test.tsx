/*
 * Checks when a stored image is fetched, what stands in its place, and how often a failure is
 * reported. A replaced fetch answers from one small picture, notes what was asked for, and can act
 * as if the network were down. Placeholder and image share role and name, so the tests find either
 * in the same way and tell them apart by the element's type or attributes. Failures come from two
 * places: the fetch, and the image element that can't decode what it was given.
 */
import type { SyntheticEvent } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { markReachable, markUnreachable } from "../../data/offline/sync-status.ts";
import { AnnotatedImage } from "./AnnotatedImage.tsx";
import { AuthedImg } from "./AuthedImg.tsx";

// The pages are not served by the API, as in the installed apps.
vi.mock("../../data/settings.ts", async (original) => ({
  ...(await original<object>()),
  API_ORIGIN: "https://api.example",
}));

const PIXEL = "data:image/gif;base64,R0lGODlhAQABAIAAAP8AAP///yH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==";
const realFetch = fetch;
/**
 * Kept as a blob, since a response can be read once, while a new one can be made from the same
 * blob for each request.
 */
const pixel = await (await realFetch(PIXEL)).blob();
const asked: string[] = [];
let isReachable = true;
/**
 * Both spies still call the real functions, so the images do load. They note which addresses were
 * made and which were given back.
 */
const made = vi.spyOn(URL, "createObjectURL");
const released = vi.spyOn(URL, "revokeObjectURL");

beforeEach(() => {
  asked.length = 0;
  isReachable = true;
  vi.stubGlobal("fetch", async (url: string) => {
    // Thrown before the request is noted, so the list holds just those that got an answer, also a
    // 404.
    if (!isReachable) throw new TypeError("no network");
    asked.push(url.replace("https://api.example/api/", ""));
    return url.includes("gone") ? new Response("", { status: 404 }) : new Response(pixel);
  });
});

afterEach(() => vi.unstubAllGlobals());

/**
 * Going down first makes the second call a change, whatever the status was before.
 */
const backOnline = () => {
  markUnreachable();
  markReachable();
};
const image = (name: string) => page.getByRole("img", { name }).element();

test("a long gallery fetches what comes near the window, and releases all of it", async () => {
  const names = Array.from({ length: 60 }, (_, place) => `photo-${place}`);
  const { unmount } = await render(
    <div style={{ height: 300, overflow: "auto" }} data-testid="list">
      {names.map((name) => (
        <AuthedImg key={name} src={`/api/${name}`} alt={name} loading="lazy" width={100} height={100} />
      ))}
    </div>,
  );
  await expect.poll(() => image("photo-0")).toBeInstanceOf(HTMLImageElement);
  expect(asked.length).toBeLessThan(20);
  // The placeholder already has the image's size, so the list doesn't jump when images arrive.
  expect(image("photo-59").getBoundingClientRect()).toMatchObject({ width: 100, height: 100 });
  image("photo-59").scrollIntoView();
  await expect.poll(() => image("photo-59")).toBeInstanceOf(HTMLImageElement);
  // The jump to the end passes over the middle of the list, and what was merely passed is not
  // fetched.
  expect(asked).not.toContain("photo-30");
  await unmount();
  // Sorted, because the order of release doesn't matter. Comparing whole lists also notices an
  // address that is released twice.
  expect(released.mock.calls.flat().sort()).toEqual(made.mock.results.map(({ value }) => value).sort());
});

test("an image that only the network kept away comes by itself when the network is back", async () => {
  isReachable = false;
  const onError = vi.fn();
  // Read while the event is handled, because React clears `currentTarget` afterwards.
  const onLoad = vi.fn((event: SyntheticEvent<HTMLImageElement>) => event.currentTarget.naturalWidth);
  await render(
    <AuthedImg src="/api/photo" alt="Tooth" className="round" onError={onError} onLoad={onLoad} />,
  );
  await expect.poll(() => image("Tooth")).toHaveAttribute("data-authed-img-failed");
  expect(image("Tooth")).toHaveClass("round");
  expect(onError).toHaveBeenCalledOnce();
  isReachable = true;
  backOnline();
  // The last call counts, as an image that was complete early may have its load event sent a
  // second time.
  await expect.poll(() => onLoad.mock.results.at(-1)?.value).toBe(1);
});

// The thumbnail notes a failure and forgets it on load. If it didn't forget, opening it would ask
// for the photo with `?retry=1`, and the list at the end would have two entries.
test("a thumbnail that came by itself isn't asked for again when somebody opens it", async () => {
  isReachable = false;
  await render(<AnnotatedImage src="/api/photo" alt="Tooth" annotations={[]} onActivate={() => {}} />);
  await expect.poll(() => document.querySelector("[data-authed-img-failed]")).toBeTruthy();
  isReachable = true;
  backOnline();
  await expect.poll(() => document.querySelector("img")?.naturalWidth).toBe(1);
  await page.getByRole("button", { name: "Tooth" }).click();
  await expect.poll(() => document.querySelector("img")?.naturalWidth).toBe(1);
  expect(asked).toEqual(["photo"]);
});

test("each address that fails is reported once, however often it is asked for", async () => {
  const onError = vi.fn();
  const photo = (src: string) => <AuthedImg src={src} alt="Tooth" onError={onError} />;
  const { rerender } = await render(photo("/api/gone"));
  await expect.poll(() => onError.mock.calls.length).toBe(1);
  backOnline();
  await expect.poll(() => asked).toEqual(["gone", "gone"]);
  await rerender(photo("/api/gone?retry=1"));
  // Two and not three: the second failure of the same address, after the network came back, was
  // not reported.
  await expect.poll(() => onError.mock.calls.length).toBe(2);
  // Here nothing is wrong with the network. The image element itself refuses the bytes.
  await rerender(photo("data:image/png;base64,AA"));
  await expect.poll(() => onError.mock.calls.length).toBe(3);
  expect(image("Tooth")).toHaveAttribute("data-authed-img-failed");
});

test("the last patient's photo is gone at once, and one that failed is asked for again when it comes back", async () => {
  const onError = vi.fn();
  const photo = (src: string) => <AuthedImg src={src} alt="Patient" onError={onError} />;
  const { rerender } = await render(photo(PIXEL));
  const first = image("Patient");
  await rerender(photo("data:image/png;base64,AA"));
  // Checked without waiting, since the old photo must be gone before the next one has loaded or
  // failed.
  expect(image("Patient")).not.toBe(first);
  await expect.poll(() => onError.mock.calls.length).toBe(1);
  await rerender(photo(PIXEL));
  await expect.poll(() => image("Patient")).toHaveProperty("naturalWidth", 1);
  await rerender(photo("data:image/png;base64,AA"));
  // Leaving an address clears both the note that it was refused and the note that it was reported.
  // So it is tried afresh and reported again.
  await expect.poll(() => onError.mock.calls.length).toBe(2);
});
