/*
 * Runs deliverFile in a real page against the three ways it can hand over a file: a download link,
 * the desktop bridge and the phone plugins. The doubles for the two apps record the calls they
 * get, and a click listener on the document catches downloads before the browser saves them. The
 * tests then compare the returned result with what reached the other side. Shared state is the
 * downloads list and the globals on window, so both are cleared between tests.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { installDesktop } from "../../../doubles/desktop.ts";
import { installPhone } from "../../../doubles/phone.ts";
import { deliverFile } from "./deliver-file.ts";

/**
 * These three bytes don't survive being read as text, since 255 is not valid UTF-8. In base64 they
 * are "AH//".
 */
const file = new Blob([Uint8Array.of(0, 127, 255)], { type: "application/pdf" });
/**
 * The colon in the default name tells the ways apart: Windows names turn it into a dash, while
 * browser and phone keep it.
 */
const deliver = (name = "a:b.pdf") => deliverFile(file, name, { chooserTitle: "أين؟" });

const downloads: { name: string; bytes: Promise<ArrayBuffer> }[] = [];
/**
 * The link is in the page when it is clicked, so the click bubbles up to the document. Preventing
 * the default keeps the browser from really saving a file.
 */
const catchDownload = (event: Event) => {
  if (!(event.target instanceof HTMLAnchorElement)) return;
  event.preventDefault();
  const { download, href } = event.target;
  // The fetch has to start during the click, because the address is released later by a timer.
  downloads.push({ name: download, bytes: fetch(href).then((answer) => answer.arrayBuffer()) });
};

beforeEach(() => {
  downloads.length = 0;
  document.addEventListener("click", catchDownload);
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  document.removeEventListener("click", catchDownload);
  delete document.documentElement.dataset.shell;
  delete window.TavrinDesktop;
  delete window.TavrinPhone;
});

it("downloads in a browser, and leaves neither a link on the page nor the file in its memory", async () => {
  // Only setTimeout is faked, so that the release waits for runAllTimers while fetch and its
  // promises go on as usual.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const released = vi.spyOn(URL, "revokeObjectURL");
  const links = document.links.length;
  expect(await deliver("../x/.pdf")).toEqual({ seam: "web-anchor", cancelled: false, path: null });
  // The slashes become dashes first, giving "..-x-.pdf", and then the leading dots are dropped.
  expect(downloads[0]?.name).toBe("-x-.pdf");
  expect(new Uint8Array((await downloads[0]?.bytes) ?? new ArrayBuffer())).toEqual(
    Uint8Array.of(0, 127, 255),
  );
  expect(document.links.length).toBe(links);
  vi.runAllTimers();
  expect(released).toHaveBeenCalledOnce();
});

describe("in the desktop app", () => {
  const chooser = "plugin:dialog|open";

  it("saves into the chosen folder, under a name that Windows allows", async () => {
    installDesktop({
      answers: { [chooser]: { gives: ["D:\\x"] }, t7_save_file: { gives: "D:\\x\\a-b.pdf" } },
    });
    // The path is the one that t7_save_file answers with, not one put together from folder and
    // name.
    expect(await deliver()).toEqual({ seam: "desktop-save", cancelled: false, path: "D:\\x\\a-b.pdf" });
    expect(window.desktopDouble?.calls).toMatchObject([
      { command: chooser, with: { options: { directory: true, title: "أين؟" } } },
      { command: "t7_save_file", with: { destDir: "D:\\x", fileName: "a-b.pdf", bytes: [0, 127, 255] } },
    ]);
  });

  it("saves nothing when the chooser is closed", async () => {
    installDesktop({ answers: { [chooser]: { gives: null } } });
    expect(await deliver()).toEqual({ seam: "desktop-save", cancelled: true, path: null });
    // The one call is the chooser itself, so t7_save_file was not reached.
    expect(window.desktopDouble?.calls).toHaveLength(1);
  });

  it("reports a file that could not be saved", async () => {
    installDesktop({ answers: { [chooser]: { gives: "D:\\" }, t7_save_file: { fails: "disk full" } } });
    await expect(deliver()).rejects.toMatchObject({
      name: "FileDeliveryError",
      seam: "desktop-save",
      message: "could not save the file: disk full",
    });
    // A FileDeliveryError passes through the catch in deliverFile. Other errors there lead to a
    // download, which would hide the failed save.
    expect(downloads).toHaveLength(0);
  });

  it.each([
    ["the bridge is missing", () => delete window.TavrinDesktop],
    ["the chooser fails", () => installDesktop({ answers: { [chooser]: { fails: "no dialog" } } })],
  ])("downloads when %s", async (_what, given) => {
    installDesktop();
    // This comes after installDesktop because it takes away or replaces what that has set up.
    given();
    expect(await deliver()).toMatchObject({ seam: "web-anchor" });
    expect(downloads).toHaveLength(1);
  });
});

describe("in the phone app", () => {
  const path = "file:///cache/tavrin-exports/a:b.pdf";

  it("offers the file through the share sheet", async () => {
    installPhone();
    expect(await deliver()).toEqual({ seam: "phone-share", cancelled: false, path });
    // The order counts: the share sheet needs the address that the write returns. The base64 text
    // comes without the "data:" prefix that FileReader puts before it.
    expect(window.phoneDouble?.calls).toEqual([
      { call: "files.writeToCache", with: { path: "tavrin-exports/a:b.pdf", base64: "AH//" } },
      { call: "sharing.share", with: { title: "a:b.pdf", address: path, dialogTitle: "أين؟" } },
    ]);
  });

  // The words are found anywhere in the error text, in small or capital letters. The path is still
  // given, because the file was written before the sheet opened.
  it.each(["Share canceled", "AbortError", "Dismissed by the user"])("%j means cancelled", async (fails) => {
    installPhone({ answers: { "sharing.share": { fails } } });
    expect(await deliver()).toEqual({ seam: "phone-share", cancelled: true, path });
  });

  it("also recognises a closed share sheet when the error is a plain object", async () => {
    installPhone();
    const share = () => Promise.reject({ message: "Share canceled" });
    if (window.TavrinPhone) window.TavrinPhone.plugins.sharing = { share };
    expect(await deliver()).toEqual({ seam: "phone-share", cancelled: true, path });
  });

  // The rows follow the order of the steps in share: both plugins are checked before anything is
  // written, then come the write, its missing address and the sharing.
  it.each([
    [{ without: ["files" as const] }, "the Filesystem plugin is not in this build"],
    [{ without: ["sharing" as const] }, "the Share plugin is not in this build"],
    [{ answers: { "files.writeToCache": { fails: "full" } } }, "could not write the file: full"],
    [{ answers: { "files.writeToCache": { gives: {} } } }, "the file was written but reported no location"],
    [{ answers: { "sharing.share": { fails: "no app" } } }, "could not share the file: no app"],
  ])("says what failed: %j", async (options, message) => {
    installPhone(options);
    await expect(deliver()).rejects.toMatchObject({
      name: "FileDeliveryError",
      seam: "phone-share",
      message,
    });
  });
});
