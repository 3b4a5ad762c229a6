/*
 * Tries the allergy banner in a browser, under a small parent that holds what was typed. A test
 * says what is on the file, the parent hands it down, and typing comes back through onChange and
 * is repeated in an output. So the field's own content can be compared with the text that was
 * reported. Showing the parent again with other props plays a change on the file or the
 * prescription, while the typed text is kept.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { Lang } from "../../../../../shell/boot/language.ts";
import { renderStaff } from "../../../../workspace/staff-fixture.tsx";
import { RxAllergies } from "./RxAllergies.tsx";

type PaperProps = { stored?: string; prescribed?: string[] };

/** Until somebody types, the paper follows the file. */
function Paper({ stored, prescribed = [] }: PaperProps) {
  // Undefined means that nobody has typed. A cleared field gives an empty string, which `??`
  // keeps, so the stored allergy doesn't come back into the field.
  const [typed, setTyped] = useState<string>();
  return (
    <>
      <RxAllergies
        stored={stored}
        isOld={false}
        text={typed ?? stored ?? ""}
        onChange={setTyped}
        prescribed={prescribed}
        alsoTaken={[]}
        scale={1}
      />
      <output aria-label="text">{typed ?? stored}</output>
    </>
  );
}

const open = (given: PaperProps, lang: Lang = "en") => renderStaff(<Paper {...given} />, { lang });

/**
 * These are looked up anew at each use, so they can be made before anything is rendered.
 */
const banner = page.getByRole("region");
const field = page.getByRole("textbox");
const text = page.getByLabelText("text");
const warning = page.getByRole("alert");

/** Puts the caret after so many letters. */
async function caretAt(letters: number): Promise<void> {
  await field.click();
  // The click gives focus, then this overrides where it put the caret. Letters count as they are
  // stored, not as they are seen: in an Arabic word 2 is after the first two read.
  getSelection()?.collapse(field.element().firstChild, letters);
}

async function paste(pasted: string): Promise<void> {
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", pasted);
  clipboardData.setData("text/html", `<b>${pasted}</b>`);
  // A dispatched paste inserts nothing by itself, so whatever arrives in the field was put there
  // by the handler.
  field
    .element()
    .dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
}

// The explanation follows NKDA only where the text's script isn't that of the language: "NKDA"
// gets it in Arabic and not in English, and the Arabic phrase the other way round.
test.each<[string, Lang, string, string]>([
  ["Penicillin", "en", "danger", "Drug allergy Penicillin"],
  ["NKDA", "en", "nkda", "Drug allergy NKDA"],
  ["NKDA", "ar", "nkda", "الحساسية الدوائية NKDA · لا توجد حساسية دوائية معروفة (NKDA)"],
  ["لا توجد حساسية", "ar", "nkda", "الحساسية الدوائية لا توجد حساسية"],
  ["لا توجد حساسية", "en", "nkda", "Drug allergy لا توجد حساسية · NKDA — no known drug allergy"],
  ["", "en", "unrecorded", "Drug allergy Not recorded — ask before prescribing (blank ≠ no allergy)."],
])("the file says %j: in %s it is shown as %s", async (stored, lang, state, said) => {
  await open({ stored }, lang);
  // Anchored at both ends, so that an added or missing explanation fails. Brackets are escaped, or
  // "(NKDA)" would be read as a group.
  await expect.element(banner).toMatchTextContent(new RegExp(`^${said.replace(/[()]/g, "\\$&")}$`));
  await expect.element(banner).toHaveAttribute("data-allergy-state", state);
});

test("the caption of two allergies stands above both", async () => {
  await open({ stored: "Penicillin\nLatex" });
  await expect.element(field).toBeVisible();
  const caption = page.getByText("Drug allergy", { exact: true }).element().getBoundingClientRect();
  expect(caption.bottom).toBeLessThanOrEqual(field.element().getBoundingClientRect().top);
});

test("nothing is said of allergies before the file is read, and a newer text on the file shows until somebody types", async () => {
  const view = await open({});
  expect(banner.elements()).toEqual([]);
  await view.show(<Paper stored="Latex" />);
  await expect.element(field).toMatchTextContent("Latex");
  await view.show(<Paper stored="Aspirin" />);
  await expect.element(field).toMatchTextContent("Aspirin");
  // Aspirin has seven letters, so the typing goes on at its end. From then on the typed text wins
  // over the file, and Ibuprofen doesn't show.
  await caretAt(7);
  await userEvent.keyboard(", nuts");
  await view.show(<Paper stored="Ibuprofen" />);
  await expect.element(field).toMatchTextContent("Aspirin, nuts");
});

test.each<[string, string, string]>([
  ["بنسلين", "، لاتكس", "بن، لاتكسسلين"],
  ["حساسية Penicillin شديدة", "٢ mg ", "حس٢ mg اسية Penicillin شديدة"],
])("in %j the caret stays where somebody types", async (stored, typed, said) => {
  await open({ stored }, "ar");
  await caretAt(2);
  await userEvent.keyboard(typed);
  expect(field.element().textContent).toBe(said);
  await expect.element(text).toMatchTextContent(said);
});

test("what is pasted becomes one line of plain text, and can be undone", async () => {
  await open({ stored: "حساسية: " }, "ar");
  // The eighth place is after the space, at the very end.
  await caretAt(8);
  await paste("بنسلين \r\n  Latex\nاليود");
  await userEvent.keyboard("{Enter}");
  // The space and line break with the spaces around it become one space, the second break another,
  // and Enter adds none. Reading the HTML also shows that no bold tag came along.
  expect(field.element().innerHTML).toBe("حساسية: بنسلين Latex اليود");
  await expect.element(text).toMatchTextContent("حساسية: بنسلين Latex اليود");
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(field.element().textContent).toBe("حساسية: ");
  await expect.element(text).toMatchTextContent("حساسية:");
});

test("a penicillin on the prescription raises the warning, also when the allergy was taken off the paper", async () => {
  const view = await open({ stored: "حساسية من البنسلين", prescribed: ["Ibuprofen", ""] });
  await expect.element(banner).toBeVisible();
  expect(warning.elements()).toEqual([]);
  await view.show(<Paper stored="حساسية من البنسلين" prescribed={["Ibuprofen", "1 × اوكمنتين"]} />);
  await expect.element(warning).toMatchTextContent("penicillin family");
  // This empties the paper only. The file still names penicillin, so the warning stays beside "Not
  // recorded".
  await userEvent.clear(field);
  await expect.element(banner).toMatchTextContent("Not recorded");
  await expect.element(warning).toBeVisible();
  await view.show(<Paper stored="NKDA" prescribed={["Amoxicillin"]} />);
  await expect.element(warning).not.toBeInTheDocument();
  // The file now says NKDA, so this misspelt word on the paper has to raise the warning alone.
  await userEvent.fill(field, "PENICILIN");
  await expect.element(warning).toBeVisible();
});
