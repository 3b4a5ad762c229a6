/*
 * Mounts the print header editor in a browser and plays the clinic through `server.answers`.
 * `stored` stands for what the clinic holds: a read returns it, a write merges the sent body into
 * it, and a test assigns to it directly to act as a colleague. Each test opens the editor, uses it
 * by label and button, then checks the screen, `stored` or the written bodies. The answers and the
 * form's fields are put back before each test, so a refusal set up in one doesn't reach the next.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { getClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import {
  bodyOf,
  cutNetwork,
  joinNetwork,
  openPage,
  refuse,
  server,
  writes,
} from "../../../../data/offline/clinic-fixture.ts";
import { findLosses } from "../../../../data/page-losses.ts";
import { reloadScreen } from "../../../workspace/reads/use-read.ts";
import { renderStaff } from "../../../workspace/staff-fixture.tsx";
import { skipPauses } from "../../skip-pauses-fixture.ts";
import { PrintBrandEditor } from "./PrintBrandEditor.tsx";
import { useLetterhead } from "./use-letterhead.ts";

/**
 * The nine fields that a write carries. `stored` has more keys, such as the city, which must not
 * turn up in the body that the first test compares exactly.
 */
const FORM = {
  ...{ name: "Nakhla Dental", nameAr: "عيادة النخلة", addressEn: "Mansour", addressAr: "المنصور" },
  ...{ phone: "0770", email: "", website: "", rxSignatureDefault: "", rxNextVisitDefault: "" },
};
/**
 * The answers look this variable up when a request arrives, so a new object assigned in the middle
 * of a test is what the next read returns.
 */
let stored = { ...FORM, logoMediaId: "", city: "Baghdad", cityAr: "بغداد" };

const onClose = vi.fn();

function Editor({ canEdit }: { canEdit: boolean }) {
  return <PrintBrandEditor header={useLetterhead().header} canEdit={canEdit} onClose={onClose} />;
}

const open = (canEdit = true) => renderStaff(<Editor canEdit={canEdit} />, { db: getClinicData() });
const field = (name: string) => page.getByLabelText(name, { exact: true });
const button = (name: string) => page.getByRole("button", { name });
const isSaid = (text: RegExp) => expect.element(page.getByText(text)).toBeVisible();

beforeEach(async () => {
  await openPage();
  vi.clearAllMocks();
  skipPauses();
  stored = { ...stored, ...FORM };
  server.answers["GET /rx-brand"] = () => Response.json(stored);
  server.answers["PATCH /rx-brand"] = (sent) => {
    stored = { ...stored, ...bodyOf(sent) };
    return Response.json(stored);
  };
});

test("a header that could not be read can't be overwritten with blanks", async () => {
  // Kept so that the working answer can be put back before "Try again" is pressed.
  const read = server.answers["GET /rx-brand"];
  server.answers["GET /rx-brand"] = refuse(500);
  await open();
  await isSaid(/could not be read/);
  await expect.element(button("Save")).toBeDisabled();
  expect(page.getByRole("textbox").elements()).toEqual([]);
  // So nobody is asked whether it may be lost.
  expect(findLosses()).toEqual([]);
  Object.assign(server.answers, { "GET /rx-brand": read });
  await button("Try again").click();
  await field("Phone").fill("0780");
  await button("Save").click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  // One write only, with all nine fields, although just the phone was typed.
  expect(writes().map(bodyOf)).toEqual([{ ...FORM, phone: "0780" }]);
});

test("this device's copy is shown, but edited only once the clinic has answered", async () => {
  // The first visit reads the details while the network is up, which leaves the copy that the
  // second visit shows after the cut.
  const before = await open();
  await expect.element(field("Phone")).toHaveValue("0770");
  await before.unmount();
  cutNetwork();
  await open();
  await isSaid(/last seen on this device/);
  await expect.element(field("Phone")).toBeDisabled();
  await expect.element(button("Save")).toBeDisabled();
  joinNetwork();
  await button("Try again").click();
  await expect.element(field("Phone")).toBeEnabled();
});

test("a late answer leaves what was typed, and a colleague's change of another field is kept", async () => {
  await open();
  // An emptied field is the hard case: "" has to count as typed, or the late answer would bring a
  // number back.
  await field("Phone").fill("");
  stored = { ...stored, phone: "0790", addressEn: "Karrada" };
  reloadScreen();
  await expect.element(field("Address")).toHaveValue("Karrada");
  await expect.element(field("Phone")).toHaveValue("");
  // This one has not been read when the form is saved.
  stored = { ...stored, email: "desk@clinic.example" };
  await button("Save").click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(stored).toMatchObject({ phone: "", addressEn: "Karrada", email: "desk@clinic.example" });
});

test.each([
  [403, /Only the clinic owner/],
  [502, /Could not save/],
])("after a refusal with %i the form keeps what was typed", async (status, why) => {
  server.answers["PATCH /rx-brand"] = refuse(status);
  await open();
  await field("Phone").fill("0780");
  await button("Save").click();
  await isSaid(why);
  await expect.element(field("Phone")).toHaveValue("0780");
  await expect.element(button("Save")).toBeEnabled();
  expect(onClose).not.toHaveBeenCalled();
});

// Without the right to edit there is no Save button at all, whereas an unread header only disables
// it.
test("others see the details and can't change them", async () => {
  await open(false);
  await expect.element(field("Phone")).toHaveValue("0770");
  await expect.element(field("Phone")).toBeDisabled();
  await isSaid(/^Read-only/);
  expect(button("Save").elements()).toEqual([]);
});
