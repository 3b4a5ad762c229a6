/*
 * Checks with tables of cases how an arrival changes the stack, when there is a way back and what
 * lies above a path. The functions get all they need as arguments, so no case depends on another
 * or on what the tab has stored.
 */
import { expect, it } from "vitest";
import { arriveAt, hasWayBack, pathAbove, placeOf } from "./back-stack.ts";

const LIST = "/app/profiles";
const CHART = "/app/profiles/p7";

// For the list again, the path equals the last but one, so the chart is dropped. The replacement
// first drops `/app/profiles/new`, then adds the chart as a link would.
it.each([
  ["the first place", "/app", [], "link", ["/app"]],
  ["a chart from the list", CHART, [LIST], "link", [LIST, CHART]],
  ["the list again", LIST, ["/app", LIST, CHART], "link", ["/app", LIST]],
  ["the same place", CHART, [LIST, CHART], "link", [LIST, CHART]],
  [
    "another chart from a chart",
    "/app/profiles/p8",
    [LIST, CHART],
    "link",
    [LIST, CHART, "/app/profiles/p8"],
  ],
  ["a place chosen in the navigation", "/app/chats", [LIST, CHART], "navigation", ["/app/chats"]],
  ["a place chosen that lies one step back", LIST, [LIST, CHART], "navigation", [LIST]],
  ["a chart whose patient has got another id", CHART, [LIST, `${LIST}/new`], "replacement", [LIST, CHART]],
  ["back by the browser", LIST, ["/app", LIST, CHART], "history", ["/app", LIST]],
  ["back by the browser from a place chosen in the navigation", "/app", [LIST], "history", ["/app"]],
] as const)("%s", (_, path, stack, by, expected) => {
  // The copy turns a readonly tuple into the mutable array that `arriveAt` accepts.
  expect(arriveAt(path, [...stack], by)).toEqual(expected);
});

// A chart has three segments, so it has a way back even when it stands alone on the stack.
it.each([
  ["/app", ["/app"], false],
  [LIST, [LIST], false],
  [LIST, ["/app", LIST], true],
  [CHART, [CHART], true],
  [`${LIST}/`, [`${LIST}/`], false],
])("at %s after %j there is a way back: %s", (path, stack, expected) => {
  expect(hasWayBack(path, stack)).toBe(expected);
});

it.each([
  [CHART, LIST],
  [`${CHART}/`, LIST],
  [LIST, "/app"],
  ["/app", "/app"],
])("above %s lies %s", (path, above) => {
  expect(pathAbove(path)).toBe(above);
});

// The slash in `a/b` is encoded, or it would add a segment to the path.
it.each([
  [LIST, "id=p7&tab=teeth", CHART],
  [LIST, "?q=ali", LIST],
  [LIST, "id=", LIST],
  [LIST, "id=a/b", `${LIST}/a%2Fb`],
  ["/app/reservations", "id=b1", "/app/reservations"],
])("%s with %j is the place %s", (path, search, place) => {
  expect(placeOf(path, search)).toBe(place);
});
