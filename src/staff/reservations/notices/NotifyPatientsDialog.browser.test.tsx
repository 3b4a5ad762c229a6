/*
 * Drives the notice dialog as staff would, with `notifyPatients` and `findNotice` as mocks in
 * place of the clinic. Each test starts with the dialog open and plays lost answers, refusals or
 * empty results through the mocks. It then compares the notices that were sent, above all their
 * `clientRef`, which shows whether two of them count as the same notice. Drafts outlive the dialog
 * within a test, so the page's memory is cleared after each one.
 */
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { keepMovedRowsResting } from "../../../kit/moved-rows-fixture.ts";
import "../../../shell/boot/global.css";
import type { PatientNotice } from "../../../data/api/clinic/alerts.ts";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { NotifyPatientsDialog } from "./NotifyPatientsDialog.tsx";

const sara = { id: "p1", fullName: "Sara Ali", fullNameAr: "", mobilePhone: "07701234567" } as Patient;
const noor = { id: "p2", fullName: "Noor Sami", fullNameAr: "", mobilePhone: "" } as Patient;
/**
 * Resolves with the number of patients reached. Null stands for a notice that couldn't be sent,
 * and 0 for one that reached nobody.
 */
const notifyPatients = vi.fn<(notice: PatientNotice) => Promise<number | null>>();
/**
 * Resolves with a number if the notice had arrived; the tests let it reject with a 400 if it
 * hadn't.
 */
const findNotice = vi.fn<(clientRef: string) => Promise<number>>();

/**
 * The dialog is mounted only while open, so what is still there after reopening can't come from
 * the dialog's own state.
 */
function Desk() {
  const [isOpen, open] = useState(false);
  return (
    <>
      <button type="button" onClick={() => open(true)}>
        Notify
      </button>
      {isOpen && <NotifyPatientsDialog onClose={() => open(false)} />}
    </>
  );
}

/**
 * Exact, because a name would otherwise match as part of a longer one, regardless of case.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
const shown = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();
const inArabic = page.getByRole("textbox", { name: "Message (Arabic)" });
/**
 * Matches only while the button bears these words. Once it asks about all patients it is called
 * "All patients", and the tests reach it as the last button of that name.
 */
const send = button("Send alert");
async function pick(name: string): Promise<void> {
  await page.getByRole("combobox").fill(name);
  await page.getByRole("option", { name }).click();
}

beforeEach(async () => {
  // The reset also drops answers that an earlier test queued but didn't use.
  notifyPatients.mockReset().mockResolvedValue(1);
  await renderStaff(<Desk />, { db: { notifyPatients, findNotice, listPatients: async () => [sara, noor] } });
  await button("Notify").click();
});

afterEach(forgetPageMemory);

test("a notice to one patient needs a text in either language and the patient, and a lost answer never sends it twice", async () => {
  // Spaces alone don't count as a message. The text is checked before the patient, and the focus
  // goes to whichever is missing.
  await inArabic.fill("   ");
  await send.click();
  await shown("Write a message first.");
  await expect.element(inArabic).toHaveFocus();
  await inArabic.fill(" العيادة مغلقة غداً ");
  await send.click();
  await shown("Pick a patient to notify.");
  await expect.element(page.getByRole("combobox")).toHaveFocus();
  await page.getByRole("combobox").fill("sara");
  await page.getByRole("option", { name: /Sara Ali/ }).click();

  // A network error leaves open whether the notice arrived, so sending it again must be
  // recognizable as the same one.
  notifyPatients.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  await send.click();
  await shown(/^The clinic hasn’t confirmed this/);
  // Closing and reopening keeps the text but not the patient.
  await userEvent.keyboard("{Escape}");
  await button("Notify").click();
  // The next notice may be for somebody else.
  await send.click();
  await shown("Pick a patient to notify.");
  await expect.element(page.getByRole("combobox")).toHaveFocus();
  await pick("Sara Ali");
  await send.click();
  await shown("Alert sent");
  const [[first], [second]] = notifyPatients.mock.calls as [[PatientNotice], [PatientNotice]];
  // Equal in every field, `clientRef` included, although the dialog was closed in between and the
  // patient picked again. The spaces around the typed text are gone in both.
  expect(second).toEqual(first);
  expect(first).toEqual({
    ...{ kind: "note", body: "", bodyAr: "العيادة مغلقة غداً", patientIds: ["p1"] },
    clientRef: expect.any(String),
  });

  // A notice that was sent leaves no draft behind.
  await button("Notify").click();
  await expect.element(inArabic).toHaveValue("");
});

test("all patients get a notice only after a second press, and what wasn't sent stays", async () => {
  await inArabic.fill("العيادة مغلقة");
  const all = page.getByRole("button", { name: "All patients" });
  await all.click();
  // Whoever goes on tapping hasn't read the question. A finger's taps count 1, 2, 3, 1.
  const letGo = keepMovedRowsResting();
  // The first click brings up the question, and the second of the same double click mustn't answer
  // it.
  await send.dblClick();
  await shown(/^This will notify every patient who has the patient app/);
  await all.last().click({ force: true });
  await letGo();
  // Changing the target withdraws the question. The button is "Send alert" again, and pressing it
  // after the change back only asks anew.
  await button("One patient").click();
  await all.click();
  await send.click();
  expect(notifyPatients).not.toHaveBeenCalled();

  // One answer for each of the three presses below. The question stays after a failure, so each
  // further press sends at once.
  notifyPatients.mockResolvedValueOnce(null).mockResolvedValueOnce(0).mockResolvedValueOnce(12);
  const confirm = all.last();
  await confirm.click();
  await shown("Could not send the alert.");
  await confirm.click();
  await shown(/^Nobody got this alert/);
  await expect.element(inArabic).toHaveValue("العيادة مغلقة");
  await confirm.click();
  await shown("Alert sent to 12");
  expect(notifyPatients.mock.lastCall?.[0]).toMatchObject({ all: true });
  // A notice to everybody must not carry a list of patients as well.
  expect(notifyPatients.mock.lastCall?.[0]).not.toHaveProperty("patientIds");
});

test("what was added after a lost answer is sent alone if the first notice had arrived, and with it if not", async () => {
  const isThere = () => findNotice.mockResolvedValue(12);
  // The 400 stands for a clinic that doesn't know this notice.
  const isMissing = () => findNotice.mockRejectedValue(staffFailure("/notify-patients", 400));
  const all = page.getByRole("button", { name: "All patients" });
  await all.click();
  for (const [answer, isAlone] of [
    [isThere, true],
    [isMissing, false],
  ] as const) {
    // The one-time rejection is used up first: the first sending is lost, and those after it reach
    // 12.
    notifyPatients.mockReset().mockResolvedValue(12).mockRejectedValueOnce(new TypeError("Failed to fetch"));
    answer();
    await inArabic.fill("العيادة مغلقة غداً");
    await send.click();
    await all.last().click();
    await shown(/^The clinic hasn’t confirmed this/);
    await inArabic.fill("العيادة مغلقة غداً، وتفتح السبت");
    // If the first notice had arrived, this press sends nothing. It cuts the field down to the
    // added words, without the comma before them, and the next press sends those.
    await all.last().click();
    if (isAlone) {
      await shown(/^The first alert had been sent/);
      await expect.element(inArabic).toHaveValue("وتفتح السبت");
      await all.last().click();
    }
    await shown("Alert sent to 12");
    const [[first], [second]] = notifyPatients.mock.calls as [[PatientNotice], [PatientNotice]];
    expect(second.bodyAr).toBe(isAlone ? "وتفتح السبت" : "العيادة مغلقة غداً، وتفتح السبت");
    // Under the same name, a first notice that arrives late isn't sent a second time.
    expect(second.clientRef === first.clientRef).toBe(!isAlone);
    // Sending has closed the dialog. It is opened again with all patients chosen, as the next
    // round expects.
    await button("Notify").click();
    await all.click();
  }
});

// Only the error's text differs between the cases. After "Failed to fetch" the first patient may
// have the notice; after "→ 403" it was refused, so there is nothing to warn of.
test.each([
  [
    "after a lost answer says who may have got it too",
    "Failed to fetch",
    /^The first alert, to Sara Ali, may/,
  ],
  ["after a refusal says nothing of the first one", "→ 403", "Alert sent"],
])("a notice that is sent to another patient %s", async (_, failure, told) => {
  await inArabic.fill("تعال غداً");
  await pick("Sara Ali");
  notifyPatients.mockRejectedValueOnce(new Error(failure));
  await send.click();
  // Waits until the first sending has failed, before the patient is changed.
  await expect.element(page.getByRole("dialog").getByRole("alert")).toBeVisible();
  await button("Change").click();
  await pick("Noor Sami");
  await send.click();
  await shown(told);
  const [[first], [second]] = notifyPatients.mock.calls as [[PatientNotice], [PatientNotice]];
  // Another patient makes it another notice, even if the first was refused. Under the old name it
  // could be taken for a repetition.
  expect(second.clientRef).not.toBe(first.clientRef);
});
