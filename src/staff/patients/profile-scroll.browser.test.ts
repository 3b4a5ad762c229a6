/*
 * Builds a small page for each layout and checks in a real browser which element is found as the
 * scroller, and that reading and setting the position use that same element.
 */
import { afterEach, expect, test } from "vitest";
import {
  profileIsOneScroller,
  profileScrollEl,
  profileScrollTo,
  profileScrollTop,
} from "./profile-scroll.ts";

/**
 * Both the main area and the page are 9000 pixels high inside, so either could reach 700.
 */
const layout = (isInner: boolean, overflow: string) => {
  document.body.innerHTML = `
    <div data-role="app-content" ${isInner ? 'data-app-scroll="one"' : ""}>
      <main data-role="app-main" style="height: 300px; overflow-y: ${overflow}">
        <div style="height: 9000px"></div>
      </main>
    </div>
    <div style="height: 9000px"></div>`;
  return document.querySelector("main");
};

afterEach(() => {
  document.body.innerHTML = "";
});

test.each([
  ["the main area where the layout says so", true, "auto", true],
  ["the document where the main area doesn't scroll", true, "visible", false],
  ["the document on a desk", false, "auto", false],
])("scrolls %s", (_, isInner, overflow, isMain) => {
  const main = layout(isInner, overflow);
  expect(profileScrollEl()).toBe(isMain ? main : document.scrollingElement);
  expect(profileIsOneScroller()).toBe(isMain);
  profileScrollTo(700);
  expect([profileScrollTop(), profileScrollEl().scrollTop]).toEqual([700, 700]);
  // A position above the top is raised to 0.
  profileScrollTo(-50);
  expect(profileScrollTop()).toBe(0);
});
