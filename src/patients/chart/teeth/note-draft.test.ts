/*
 * Checks which text noteWith gives for a draft and a stored note. Each row holds the rule that
 * names the test, the draft with the notes its writer has seen, the stored note and the expected
 * text.
 */
import { expect, it } from "vitest";
import { noteWith } from "./note-draft.ts";

it.each([
  ["what is typed stands for the stored note", { text: "deep", seen: ["old"] }, "old", "deep"],
  ["an emptied note is empty", { text: "", seen: ["old"] }, "old", ""],
  ["a colleague's new note stays below", { text: "deep", seen: [""] }, "penicillin", "deep\npenicillin"],
  [
    "a new note isn't added twice",
    { text: "deep\npenicillin!", seen: [""] },
    "penicillin",
    "deep\npenicillin!",
  ],
  ["a new note stays after the old was emptied", { text: "", seen: ["old"] }, "penicillin", "penicillin"],
  [
    "what is typed stays when a colleague clears the tooth",
    { text: "deep", seen: ["old"] },
    undefined,
    "deep",
  ],
])("%s", (_rule, draft, stored, shown) => {
  // For "deep\npenicillin!" the stored "penicillin" is already part of the text, so nothing is
  // appended.
  expect(noteWith(draft, stored)).toBe(shown);
});
