// The phone app is set up once for each page load, so here once for all tests.
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import { installPhone } from "../../../doubles/phone.ts";
import { setShellNavigate } from "../../data/requests/session-hooks.ts";
import { newLayer, openLayer } from "../../kit/layers/layer-stack.ts";
import { initNativeShell } from "./phone-shell.ts";

vi.mock("../../data/settings.ts", async (original) => ({
  ...(await original<typeof import("../../data/settings.ts")>()),
  PUBLIC_WEB_ORIGIN: "https://www.clinic.example",
}));

const callsOf = (name: string) => window.phoneDouble?.calls.filter(({ call }) => call === name) ?? [];
const opened: string[] = [];

beforeAll(() => {
  initNativeShell();
  vi.useFakeTimers({ toFake: ["setTimeout", "requestAnimationFrame", "performance"] });
  installPhone();
  vi.advanceTimersByTime(250);
  initNativeShell();
  initNativeShell();
  vi.advanceTimersByTime(349);
  expect(callsOf("splashScreen.hide")).toEqual([]);
  vi.advanceTimersByTime(1);
  vi.useRealTimers();
});

beforeEach(() => {
  opened.length = 0;
  setShellNavigate((path) => opened.push(path));
});

afterEach(() => {
  setShellNavigate(null);
  vi.restoreAllMocks();
});

it("hides the splash screen once, 600 ms after the page load began", () => {
  expect(callsOf("splashScreen.hide")).toEqual([{ call: "splashScreen.hide", with: { fadeOutMs: 200 } }]);
});

it.each([
  ["https://clinic.example/app/profiles/p1?tab=x#teeth", ["/app/profiles/p1?tab=x#teeth"]],
  ["https://WWW.clinic.example/portal", ["/portal"]],
  ["http://clinic.example/app", []],
  ["https://clinic.example.evil.example/app", []],
  ["https://branch.clinic.example/app", []],
  ["https://localhost/app", []],
  ["example.tavrin.clinic://auth?code=1", []],
  ["/app", []],
])("the app link %s opens %j", (url, expected) => {
  window.phoneDouble?.emit("appEvents.openedByUrl", { url });
  expect(opened).toEqual(expected);
});

it("loads an app link's page anew while the router isn't ready", () => {
  setShellNavigate(null);
  const left: string[] = [];
  const stay = (event: NavigateEvent) => {
    left.push(event.destination.url);
    event.preventDefault();
  };
  window.navigation.addEventListener("navigate", stay);
  window.phoneDouble?.emit("appEvents.openedByUrl", { url: "https://clinic.example/app" });
  window.navigation.removeEventListener("navigate", stay);
  expect(left).toEqual(["https://clinic.example/app"]);
});

it("the back button goes one page back, and closes the app on its first page", () => {
  const back = vi.spyOn(window.history, "back").mockReturnValue();
  const length = vi.spyOn(window.history, "length", "get").mockReturnValue(2);
  window.phoneDouble?.emit("appEvents.backButton", { canGoBack: true });
  expect(back).toHaveBeenCalledOnce();
  expect(callsOf("appEvents.exit")).toHaveLength(0);

  window.phoneDouble?.emit("appEvents.backButton", { canGoBack: false });
  length.mockReturnValue(1);
  window.phoneDouble?.emit("appEvents.backButton", { canGoBack: true });
  expect(back).toHaveBeenCalledOnce();
  expect(callsOf("appEvents.exit")).toHaveLength(2);
});

it("the back button first closes open dialogs and sheets, one at a time", () => {
  const back = vi.spyOn(window.history, "back").mockReturnValue();
  vi.spyOn(window.history, "length", "get").mockReturnValue(2);
  const pressBack = () => window.phoneDouble?.emit("appEvents.backButton", { canGoBack: true });
  const open = (onClose: (() => void) | null) => {
    const element = document.body.appendChild(document.createElement("div"));
    const close = openLayer(Object.assign(newLayer(), { onClose }), element, false);
    return () => {
      close();
      element.remove();
    };
  };
  const closed: string[] = [];
  const closeSheet = open(() => closed.push("sheet"));
  const closeBusyDialog = open(null);
  pressBack();
  expect(closed).toEqual([]);
  closeBusyDialog();
  pressBack();
  expect(closed).toEqual(["sheet"]);

  const question = document.body.appendChild(document.createElement("dialog"));
  question.showModal();
  pressBack();
  expect(question.open).toBe(false);
  question.setAttribute("closedby", "none");
  question.showModal();
  pressBack();
  expect(question.open).toBe(true);
  question.remove();
  expect(closed).toEqual(["sheet"]);

  closeSheet();
  expect(back).not.toHaveBeenCalled();
  pressBack();
  expect(back).toHaveBeenCalledOnce();
});
