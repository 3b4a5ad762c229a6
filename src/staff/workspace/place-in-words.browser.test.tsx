/*
 * Fills a form with one kept draft and one field that only warns while open, then compares what
 * `findLosses` says of their places. The draft outlives its form, so its place must still be told
 * after the screen and the language have changed. The warning goes with the form.
 */
import { useState } from "react";
import { expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { findLosses } from "../../data/page-losses.ts";
import { showLang } from "../../shell/boot/language.ts";
import { loadTexts } from "./dictionary/dictionary.ts";
import { DraftKeeper, isWritten, useDraft, useDraftsOf, useWarnWhileOpen } from "./drafts.tsx";
import { renderStaff } from "./staff-fixture.tsx";

const ALI = { fullName: "Ali Hassan", fullNameAr: "علي حسن" };

function Form({ patient }: { patient?: typeof ALI }) {
  useDraftsOf(patient);
  const [note, setNote] = useDraft("note", "", isWritten);
  const [reply, setReply] = useState("");
  useWarnWhileOpen(reply !== "", "Alerts");
  return (
    <>
      <input aria-label="Note" value={note} onChange={(event) => setNote(event.target.value)} />
      <input aria-label="Reply" value={reply} onChange={(event) => setReply(event.target.value)} />
    </>
  );
}

/**
 * `placeInWords` puts each name between U+2068 and U+2069, which keep its writing direction apart
 * from the sentence. They are invisible, so they are taken out for the comparison.
 */
const places = () => findLosses().map(({ where }) => where?.replace(/[\u2068\u2069]/g, ""));

test.each([
  ["/app/profiles", ALI, "the file of Ali Hassan", "ملف علي حسن"],
  ["/app/chats", ALI, "“Chats & messages” (Ali Hassan)", "«المحادثات والرسائل» (علي حسن)"],
  ["/app/inventory", undefined, "“Clinic & inventory”", "«العيادة والمخزون»"],
])(
  "of what is typed at %s people read where it is, also from another screen and in another language",
  async (path, patient, english, arabic) => {
    const own = location.pathname;
    onTestFinished(() => history.replaceState(null, "", own));
    // Without the Arabic texts in `STR`, `placeInWords` would have no heading for a screen.
    await loadTexts("ar");
    history.replaceState(null, "", path);
    const form = (
      <DraftKeeper name={path} placeOf={() => 0}>
        <Form patient={patient} />
      </DraftKeeper>
    );
    const { show } = await renderStaff(form);
    await page.getByLabelText("Note").fill("half");
    await page.getByLabelText("Reply").fill("half");
    expect(places()).toEqual([english, "“Alerts”"]);

    // The place must come from the path where the text was typed, not from the current one.
    history.replaceState(null, "", "/app/settings");
    await show(<p>Settings</p>);
    showLang("ar");
    expect(places()).toEqual([arabic]);
    await show(form);
    await page.getByLabelText("Note").fill("");
  },
);
