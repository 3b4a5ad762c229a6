/*
 * Renders `ListReadState` with verdicts made by hand and checks the texts, roles and data
 * attributes that come out. The connection is switched beneath the component, as it is no prop but
 * shared state.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { ListReadVerdict } from "../../../data/offline/reads/list-read.ts";
import { markReachable, markUnreachable } from "../../../data/offline/sync-status.ts";
import { ListReadState } from "./ListReadState.tsx";

const verdict = (kind: ListReadVerdict["kind"], cached = false) => ({ kind, cached });
/**
 * One spy for several tests. Only the first test clicks the button, so its count of one needs no
 * reset.
 */
const onRetry = vi.fn();

// Otherwise the tests after an offline one would begin offline, where a copy is announced at once.
afterEach(markReachable);

test("a copy says why it is shown, also when the connection changes", async () => {
  await render(
    <ListReadState verdict={verdict("rows", true)} scope="stock" isAr={false} onRetry={onRetry} />,
  );
  const line = page.getByRole("status");
  // the fresh list usually comes before anybody could read this
  expect(line.elements()).toEqual([]);
  // `expect.element` tries again until the text is there, which takes `SLOW_MS` (1,000 ms) here:
  // online, a copy is mentioned only once it has lasted that long.
  await expect.element(line).toMatchTextContent(/^Slow connection — .* updating…Try again$/);
  await expect.element(line).toHaveAttribute("data-list-read", "stock:cached");
  await expect.element(line).toHaveAttribute("data-list-read-cached-why", "slow");
  // Nothing is rendered anew by the test. The component hears of the connection itself, and
  // "offline" is chosen before "slow".
  markUnreachable();
  await expect.element(line).toMatchTextContent(/^Offline — /);
  await expect.element(line).toHaveAttribute("data-list-read-cached-why", "offline");
  await page.getByRole("button", { name: "Try again" }).click();
  expect(onRetry).toHaveBeenCalledOnce();
});

test("an empty copy is no empty list: somebody may have added a row since", async () => {
  // Offline from the start, so the line about the copy doesn't wait for `SLOW_MS`. It stands below
  // the empty text and doesn't replace it.
  markUnreachable();
  await render(
    <ListReadState verdict={verdict("empty", true)} scope="day" isAr={false} emptyText="No reservations" />,
  );
  await expect.element(page.getByText("No reservations")).toBeVisible();
  await expect.element(page.getByRole("status")).toMatchTextContent(/^Offline — showing the last copy/);
});

test("a list that could not be read again says so beside what it showed", async () => {
  // Not cached, so `isOld` alone gives the reason "failed", at once and while online.
  const old = { ...verdict("rows"), isOld: true };
  await render(<ListReadState verdict={old} scope="stock" isAr={false} onRetry={onRetry} />);
  await expect.element(page.getByRole("status")).toMatchTextContent(/could not be read again.*Try again$/);
});

test.each([
  ["offline", "تعذّر تحميل هذه القائمة دون اتصال"],
  ["error", "تعذّر تحميل هذه القائمة"],
] as const)("a list that is unknown (%s) never looks empty", async (kind, title) => {
  // The empty text is passed on purpose: for these kinds the component must ignore it. There is no
  // `onRetry`, hence no button below.
  await render(<ListReadState verdict={verdict(kind)} scope="stock" isAr emptyText="لا شيء" />);
  const alert = page.getByRole("alert");
  await expect.element(alert).toHaveAttribute("data-list-read", `stock:${kind}`);
  // The offline title begins with the whole error title, so without `exact` the error case would
  // accept either.
  await expect.element(alert.getByText(title, { exact: true })).toBeVisible();
  await expect.element(alert).toMatchTextContent("القائمة غير معروفة، وليست فارغة");
  await expect.element(page.getByRole("button")).not.toBeInTheDocument();
  await expect.element(page.getByText("لا شيء")).not.toBeInTheDocument();
});

test.each([
  ["rows", ""],
  ["loading", "Loading…"],
  ["empty", "Nothing here"],
] as const)("for the state %s the list's own text is shown: %j", async (kind, text) => {
  const texts = { loadingText: "Loading…", emptyText: "Nothing here" };
  const shown = await render(<ListReadState verdict={verdict(kind)} scope="stock" isAr={false} {...texts} />);
  expect(shown.container.textContent).toBe(text);
  // Without its texts each of the three states renders nothing, as the verdict is neither cached
  // nor old.
  await shown.rerender(<ListReadState verdict={verdict(kind)} scope="stock" isAr={false} />);
  expect(shown.container.textContent).toBe("");
});
