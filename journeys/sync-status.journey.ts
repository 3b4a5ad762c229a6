// Changes that the server refused don't block anything, and are lost only when somebody discards them.
import { expect, openAs, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, SENT_BY, syncChip } from "./network.ts";
import { addNote, noteField, notes, openNotes, patientWhoOwes } from "./records.ts";

// Two notes written offline are both refused. The newer one is copied and discarded, the older one
// is sent again, and the end checks that each took its own way.
test("notes that the server refused are copied, sent again and discarded", async ({
  page,
  context,
  clinic,
}) => {
  await context.grantPermissions(["clipboard-read", "clipboard-write"]);
  const { id } = await patientWhoOwes(clinic, "نور عادل");
  const path = `/patients/${id}/annotations`;
  await openAs(page, "dentist", "/app");
  await openNotes(page, id);
  await cutNetwork(context);
  await addNote(page, "يخاف من الإبرة");
  await addNote(page, "يفضّل المساء");
  // The rule is set while the network is still cut. After `joinNetwork` the notes could be
  // accepted before it applied.
  await clinic.rule({ method: "POST", path: `/api/staff${path}`, status: 422 });
  await joinNetwork(context);

  const chip = syncChip(page);
  const panel = page.getByRole("dialog", { name: "حالة المزامنة" });
  const entries = panel.getByRole("listitem");
  // The first entry is looked up anew at each press. Once the newer note is discarded, the same
  // helper acts on the older one.
  const press = (name: string) => entries.first().getByRole("button", { name }).click();
  await expect(chip).toHaveText("2 يحتاجان انتباهك", SENT_BY);
  await chip.click();
  await expect(entries).toHaveCount(2);
  await expect(entries.first()).toContainText("رفض من الخادم · 422");
  // The clinic doesn't have them, so the file shows them no more.
  await expect(notes(page)).toHaveCount(0);

  // The newest one comes first.
  await press("نسخ النص");
  await expect(entries.first()).toContainText("نُسخ ✓");
  await press("تجاهل");
  // Discarding takes a second press, on a button that now asks for confirmation.
  await press("تأكيد الحذف؟");
  await expect(entries).toHaveCount(1);
  // `times: 0` lifts the refusal, so that the next attempt gets through.
  await clinic.rule({ method: "POST", path: `/api/staff${path}`, times: 0 });
  await press("إعادة المحاولة");
  await expect(chip).toBeHidden();
  // The array must match in length too: the older note is stored once, and the discarded one not
  // at all.
  expect(await clinic.ask("dentist", "GET", path)).toMatchObject([{ body: "يخاف من الإبرة" }]);

  await noteField(page).focus();
  // Pasting shows that the copied text outlives the entry it came from.
  await page.keyboard.press("ControlOrMeta+V");
  await expect(noteField(page)).toHaveValue(/يفضّل المساء/);
});
