/*
 * Drives the patient field and the choice built on it in a real browser, with typed keys and a
 * moving pointer. Each test renders a small owner of the choice through renderStaff and hands it a
 * fake listPatients, whose answers and timing it controls. The search waits for a pause in typing
 * and answers asynchronously, so most expectations about hits poll. A plain expect stands where
 * the result must already be there, or where nothing may have changed.
 */
import { type FormEvent, useEffect, useState } from "react";
import "../../../shell/boot/global.css";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { Patient } from "../../../data/records/patients.ts";
import { isFound } from "../../../data/tables/search-text.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { skipPauses } from "../skip-pauses-fixture.ts";
import { PatientChoice } from "./PatientChoice.tsx";
import { PatientPicker } from "./PatientPicker.tsx";

const ali = {
  id: "ali",
  fullName: "Ali Hassan",
  fullNameAr: "علي حسن",
  mobilePhone: "07701234567",
} as Patient;
/**
 * She has no phone, so her hit shows the name alone, without a second line.
 */
const alia = { id: "alia", fullName: "Alia Saad", fullNameAr: "", mobilePhone: "" } as Patient;

/**
 * A locator looks the field up anew at each use, so it can be made before anything is rendered and
 * serves every test.
 */
const field = page.getByRole("combobox");
/**
 * Gives the whole text of each hit in the order shown. Name and phone line are separate elements,
 * so their texts join without a space.
 */
const options = () =>
  page
    .getByRole("option")
    .elements()
    .map((option) => option.textContent);

type FormProps = { initialPatient?: Patient; onChoose: (id: string) => void };

/**
 * Holds the choice as a real caller does. The id has to go back in as value, because the picker
 * reports a dropped choice on typing only while value is not empty.
 */
function Form({ initialPatient, onChoose }: FormProps) {
  const [value, setValue] = useState(initialPatient?.id ?? "");
  const choose = (id: string) => {
    onChoose(id);
    setValue(id);
  };
  return (
    <PatientPicker
      value={value}
      onPick={({ id }) => choose(id)}
      onClear={() => choose("")}
      initialPatient={initialPatient}
      label="Patient"
      inputAttr="data-in"
      clearAttr="data-clear"
      optionAttr="data-opt"
      listboxId="found"
    />
  );
}

/**
 * Returns the spy on the search and the list of reported choices, in order. An empty string in
 * that list means that the choice was dropped.
 */
async function show(
  find: (query?: string) => Promise<Patient[]>,
  initialPatient?: Patient,
  lang: Lang = "en",
) {
  const listPatients = vi.fn(find);
  const chosen: string[] = [];
  const form = <Form initialPatient={initialPatient} onChoose={(id) => chosen.push(id)} />;
  await renderStaff(form, { db: { listPatients }, lang });
  return { asked: listPatients, chosen };
}

test("quick typing searches once, and the keyboard chooses among the hits", async () => {
  const { asked, chosen } = await show(async () => [ali, alia]);
  // The space in front is trimmed before the search, so the one query is "al".
  await userEvent.type(field, " al");
  await expect.poll(options).toEqual(["Ali Hassan+964 770 123 4567", "Alia Saad"]);
  expect(asked.mock.calls).toEqual([["al"]]);
  // The first hit is marked from the start. Down marks the second, the next Down stays there
  // because the list ends, Up goes back to the first, and Down marks the second again for Enter.
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{ArrowUp}{ArrowDown}{Enter}");
  expect(chosen).toEqual(["alia"]);
  await expect.element(field).toHaveValue("Alia Saad");
  await expect.poll(options).toEqual([]);

  // Typing on after a choice drops it, hence the empty string, and the changed text becomes a new
  // search.
  await userEvent.keyboard("x");
  expect(chosen).toEqual(["alia", ""]);
  await expect.poll(() => asked.mock.calls.at(-1)).toEqual(["Alia Saadx"]);
});

function FormOfLatePatient({ arrival }: { arrival: Promise<Patient> }) {
  const [patient, setPatient] = useState<Patient>();
  useEffect(() => void arrival.then(setPatient), [arrival]);
  return <Form initialPatient={patient} onChoose={() => {}} />;
}

test("a name that arrives when somebody is about to type another one is replaced by that", async () => {
  const arrival = Promise.withResolvers<Patient>();
  await renderStaff(<FormOfLatePatient arrival={arrival.promise} />, {
    db: { listPatients: async () => [] },
  });
  // The focus must be in the empty field before the name arrives. Only then does the picker select
  // that name, so that "Sara" replaces it. Unselected, it would stay and the letters would be
  // added to it.
  await field.click();
  arrival.resolve(ali);
  await expect.element(field).toHaveValue("Ali Hassan");
  await userEvent.keyboard("Sara");
  await expect.element(field).toHaveValue("Sara");
});

function Choice() {
  const [chosen, choose] = useState<Patient | null>(null);
  const texts = { label: "Patient", dropLabel: "Change" };
  return (
    <PatientChoice {...texts} {...{ chosen, attr: "data-who" }} onPick={choose} onDrop={() => choose(null)} />
  );
}

test("age, or else the day and time of the file, tells namesakes apart, also once one is chosen", async () => {
  // Times are in UTC and the clinic's clock is three hours ahead: 09:00 shows as 12:00 PM and
  // 07:00 as 10:00 AM.
  const since = (day: number, hour = 9) => ({ createdAt: `2026-03-0${day}T0${hour}:00:00.000Z` });
  const grandmother = { ...ali, id: "1", fullName: "Zainab Kadhim", age: 74 };
  const twin = { ...ali, fullName: "Hasan Omar", age: 7 };
  const noor = { ...ali, fullName: "Noor Adel", age: 31 };
  // The three called Hasan share the age of 7, so the day of their file must tell them apart, and
  // for the two of 4 March also the time. One Zainab has no age and gets the day, while the
  // other's 74 is enough. Her namesake's number is written in another form but displays the same.
  const clinic = [
    { ...ali, age: 40 },
    { ...noor, id: "6" },
    { ...noor, id: "7", mobilePhone: "07809876543", age: 52 },
    { ...twin, id: "3", ...since(3) },
    { ...twin, id: "4", ...since(4) },
    { ...twin, id: "5", ...since(4, 7) },
    { ...grandmother, id: "2", mobilePhone: "+9647701234567", age: null, ...since(2) },
    grandmother,
  ];
  const listPatients = async (typed = "") => clinic.filter((patient) => isFound(patient, typed));
  await renderStaff(<Choice />, { db: { listPatients } });
  // The second Noor's number doesn't contain these digits. The first is thus the only Noor among
  // the hits and carries no mark, though the search by name further down gives both their ages.
  await userEvent.type(field, "077");
  const phone = "+964 770 123 4567";
  await expect
    .poll(options)
    .toEqual([
      `Ali Hassan${phone}`,
      `Noor Adel${phone}`,
      `Hasan Omar${phone} · File since 03/03/2026`,
      `Hasan Omar${phone} · File since 04/03/2026 · 12:00 PM`,
      `Hasan Omar${phone} · File since 04/03/2026 · 10:00 AM`,
      `Zainab Kadhim${phone} · File since 02/03/2026`,
      `Zainab Kadhim${phone} · Age 74`,
    ]);
  await page.getByRole("option", { name: "Age 74" }).click();
  const card = () => document.querySelector("[data-who-chosen] p")?.textContent;
  // The card makes its own search by the full name. It finds both Zainabs again and so arrives at
  // the same mark as the list.
  await expect.poll(card).toBe(`Zainab Kadhim${phone} · Age 74`);
  await page.getByRole("button", { name: "Change" }).click();
  await userEvent.type(field, "077");
  await page.getByRole("option", { name: "Ali Hassan" }).click();
  await expect.poll(card).toBe(`Ali Hassan${phone}`);
  await page.getByRole("button", { name: "Change" }).click();
  await userEvent.type(field, "noor");
  await expect.poll(options).toEqual([`Noor Adel${phone} · Age 31`, "Noor Adel+964 780 987 6543 · Age 52"]);
  await page.getByRole("option", { name: "Age 31" }).click();
  await expect.poll(card).toBe(`Noor Adel${phone} · Age 31`);
});

test("whoever has only one name is not compared with half the clinic once they are chosen", async () => {
  const rand = { ...ali, fullName: "Rand" };
  const listPatients = vi.fn(async (_typed?: string) => [rand]);
  await renderStaff(<Choice />, { db: { listPatients } });
  await userEvent.type(field, "ran");
  await page.getByRole("option", { name: "Rand" }).click();
  // The last call is the card's. For a name of one word it asks by phone number instead.
  await expect.poll(() => listPatients.mock.lastCall?.[0]).toBe(rand.mobilePhone);
});

test("Enter takes the patient whose name begins with what was typed, not a newer one who has it inside a name", async () => {
  const hiba = { id: "hiba", fullName: "Hiba Walid", fullNameAr: "هبة وليد", mobilePhone: "" } as Patient;
  // The search answers with Hiba first, and "Walid" contains "ali". The picker moves Ali Hassan
  // ahead of her, and Enter takes the first hit.
  const { chosen } = await show(async () => [hiba, ali]);
  await userEvent.type(field, "Ali");
  await expect.poll(() => options().length).toBe(2);
  await userEvent.keyboard("{Enter}");
  expect(chosen).toEqual(["ali"]);
});

test("Enter before the hits are there doesn't send the form around the field", async () => {
  const found = Promise.withResolvers<Patient[]>();
  // Preventing the default keeps the test page from being left when the form is sent.
  const send = vi.fn((event: FormEvent) => event.preventDefault());
  await renderStaff(
    <form onSubmit={send}>
      <Form onChoose={() => {}} />
    </form>,
    { db: { listPatients: () => found.promise } },
  );
  // The list counts as open from the first letter, so this Enter is swallowed although there is no
  // hit to take yet.
  await userEvent.type(field, "al{Enter}");
  found.resolve([ali]);
  await expect.poll(options).toHaveLength(1);
  expect(send).not.toHaveBeenCalled();
  // The first Enter picks the hit and closes the list. With the list closed, the second is left to
  // the browser, which sends the form.
  await userEvent.keyboard("{Enter}{Enter}");
  expect(send).toHaveBeenCalledOnce();
});

test("a pointer that doesn't move marks no hit when the list opens under it", async () => {
  const { chosen } = await show(async () => [ali, alia]);
  await userEvent.type(field, "al");
  const second = page.getByRole("option", { name: "Alia Saad" });
  await expect.element(second).toBeVisible();
  // The list is opened once just to learn where the second hit will lie. Clearing the field closes
  // it, and the pointer is then parked on that spot before the list opens again.
  const { x, y } = second.element().getBoundingClientRect();
  await userEvent.clear(field);
  await userEvent.hover(document.documentElement, { position: { x: x + 9, y: y + 9 } });
  await userEvent.keyboard("al");
  await expect.element(second).toBeVisible();
  // Without this wait the test could pass with the pointer somewhere else, and would prove
  // nothing.
  await expect.poll(() => second.element().matches(":hover")).toBe(true);
  await userEvent.keyboard("{Enter}");
  expect(chosen).toEqual(["ali"]);
});

test("the list keeps clear of a phone's keyboard", async () => {
  await show(async () => [ali, alia]);
  const picker = field.element().closest("label") as HTMLElement;
  picker.style.marginTop = "300px";
  // Pretends that the visible part of the page ends 60 pixels below the field, as when a keyboard
  // covers the rest. The margin above leaves the list somewhere else to go.
  const bottom = picker.getBoundingClientRect().bottom + 60;
  const view = vi.spyOn(window.visualViewport as VisualViewport, "height", "get").mockReturnValue(bottom);
  await userEvent.type(field, "al");
  await expect.poll(() => options().length).toBe(2);
  const list = page.getByRole("listbox").element();
  await expect.poll(() => list.getBoundingClientRect().bottom).toBeLessThan(bottom);
  view.mockRestore();
});

test("in Arabic the clear button doesn't cover a Latin name", async () => {
  await show(async () => [], undefined, "ar");
  // The clear button exists only while there is text or a choice, so something must be typed
  // before it can be measured.
  await userEvent.type(field, "al");
  const button = document.querySelector("[data-clear]") as HTMLElement;
  const box = field.element() as HTMLElement;
  // Latin text begins at the left even in an Arabic page, so the left padding decides where its
  // first letter stands.
  const textStart = box.getBoundingClientRect().left + Number.parseFloat(getComputedStyle(box).paddingLeft);
  expect(textStart).toBeGreaterThanOrEqual(button.getBoundingClientRect().right);
});

test("the answer to an earlier text is dropped", async () => {
  const answers: Record<string, (found: Patient[]) => void> = {};
  // Keeps the resolver of each search under its query, so the test can answer them in any order.
  await show((query = "") => new Promise((resolve) => (answers[query] = resolve)));
  await userEvent.type(field, "ali");
  await expect.poll(() => Object.keys(answers)).toEqual(["ali"]);
  await expect.element(page.getByRole("listbox")).not.toBeVisible();
  await userEvent.type(field, "a");
  await expect.poll(() => Object.keys(answers)).toEqual(["ali", "alia"]);
  answers.alia?.([alia]);
  await expect.poll(options).toEqual(["Alia Saad"]);
  // The older search is answered last. If its answer were taken, Ali would appear in the list.
  answers.ali?.([ali, alia]);
  // Nothing should change, so there is nothing to poll for. One turn of the event loop gives the
  // late answer its chance to do harm.
  await new Promise((resolve) => setTimeout(resolve));
  expect(options()).toEqual(["Alia Saad"]);
});

test("says that nobody was found, but not when the search failed", async () => {
  await show(async (query) => {
    if (query === "zz") return [];
    throw new TypeError("no network");
  });
  await userEvent.type(field, "zz");
  const nobody = page.getByText("No patients match your search.");
  await expect.element(nobody).toBeVisible();
  // The text is now "zzy", whose search throws. The hits are empty as before, so only the missing
  // answer keeps the sentence about nobody away.
  await userEvent.type(field, "y");
  await expect.element(page.getByText(/^The search didn’t work/)).toBeVisible();
  await expect.element(nobody).not.toBeInTheDocument();
});

test("a chosen patient's name opens no list, Escape closes one, and a press chooses", async () => {
  skipPauses();
  const { chosen } = await show(async () => [alia], ali);
  await expect.element(field).toHaveValue("Ali Hassan");
  // Focus opens the list only for text without a choice behind it, and here ali is still chosen.
  await userEvent.click(field);
  await expect.element(field).toHaveAttribute("aria-expanded", "false");
  await userEvent.fill(field, "alia");
  await expect.element(page.getByRole("option")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("option")).not.toBeInTheDocument();
  // Escape left the text in place, so Down can open the list again without typing.
  await userEvent.keyboard("{ArrowDown}");
  await userEvent.click(page.getByRole("option"));
  // A press on a hit would normally move the focus to it. The picker prevents that on mouse down.
  await expect.element(field).toHaveFocus();
  // Filling in another text dropped ali first, which gives the empty string before the new id.
  expect(chosen).toEqual(["", "alia"]);
  await userEvent.click(page.getByRole("button", { name: "Clear" }));
  await expect.element(field).toHaveValue("");
  expect(chosen.at(-1)).toBe("");
});
