/*
 * Drives the open conversation and the list of conversations in a browser, with a small clinic in
 * memory in place of the requests. A test usually takes a `db` from `clinic()`, replaces single
 * calls with ones that wait, fail or lose their answer, and opens a `Pane` on it. It then types
 * and clicks as staff would, and checks the field, the bubbles and the arguments that reached the
 * mocks. The arrays inside `clinic()` join sending to reading: what is sent is added to them, and
 * the next read of the screen finds it there.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { CommsMessage, PatientQuery } from "../../../data/records/messages.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { StaffMember } from "../../../data/records/session.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { skipPauses } from "../../staff-kit/skip-pauses-fixture.ts";
import { reloadScreen } from "../../workspace/reads/use-read.ts";
import { type Given, renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import type { ThreadKey } from "../threads.ts";
import { useChats } from "../use-chats.ts";
import { ThreadList } from "./ThreadList.tsx";
import { ThreadPane } from "./ThreadPane.tsx";

// Many tests open the same `patient:ali`, so whatever the page remembered of one would turn up in
// the next.
beforeEach(forgetPageMemory);

/**
 * The id is the name in lower case, so the key `patient:ali` leads to the file of "Ali".
 */
const patients = ["Ali", "Sara"].map((name) => ({ id: name.toLowerCase(), fullName: name, fullNameAr: "" }));

/**
 * The id comes from the patient, as in "ali asks", and the tests expect it as `replyTo` and
 * `upTo`. A second question of the same patient therefore needs an id of its own, which the tests
 * spread over this one.
 */
const question = (patientId: string, body: string) => ({
  ...{ id: `${patientId} asks`, patientId, body, bodyAr: "", authorRole: "patient", status: "open" },
  ...{ createdAt: "2025-03-09T07:00:00.000Z", replyTo: null },
});

/**
 * The id is also the text unless `fields` has another body, so `message("Bye", {})` reads "Bye".
 * `fields` is spread last and wins over every default; without it the message goes from Hala to
 * everyone.
 */
const message = (id: string, fields: Partial<CommsMessage>): CommsMessage => ({
  ...{ id, clinicId: "c", fromId: "hala", toId: null, audience: "everyone", recipients: [], patientId: null },
  ...{ topic: "general", body: id, bodyAr: "", urgent: false, resolved: false, ref: "", replyTo: null },
  ...{ createdAt: "2025-03-09T07:00:00.000Z", ...fields },
});

/** The clinic keeps what is sent to it, so that a later read has it too. */
function clinic(answerQuery = vi.fn<(id: string, body: string) => Promise<unknown>>()) {
  const queries = [question("ali", "When?"), question("sara", "Does it hurt?")];
  // "Old news" answers a message that isn't in the list and is shared with one recipient, for the
  // test that reads its whole bubble.
  const comms = [
    message("Lunch is here", {}),
    message("Old news", { replyTo: "gone", audience: "some", recipients: ["me"] }),
  ];
  // The reads answer new arrays. If they gave out `queries` or `comms` themselves, a later push
  // would change what the screen already holds, without any read.
  const db = {
    getAllPatientQueries: async () => [...queries] as PatientQuery[],
    getPatientQueries: vi.fn(
      async (id: string) => queries.filter((one) => one.patientId === id) as PatientQuery[],
    ),
    listPatients: async () => patients as Patient[],
    getComms: async () => [...comms] as CommsMessage[],
    getAllAnnotations: async () => [],
    // Omar and Hayder, who write in later tests, are missing here: that is what makes them people
    // who have left.
    getStaff: async () =>
      [SESSION.clinician, { id: "hala", fullName: "Hala", fullNameAr: "" }] as StaffMember[],
    answerQuery: async (patientId: string, body: string, replyTo?: string | null, request?: object) => {
      // The mock is awaited before anything is stored. While it waits, or if it rejects, `queries`
      // stays as it was, as if the clinic had never got the answer. What it resolves to is
      // ignored. The cast lets it receive all four arguments, though its type names two.
      await (answerQuery as (...args: unknown[]) => Promise<unknown>)(patientId, body, replyTo, request);
      const answer = { ...question(patientId, body), id: body, authorRole: "clinician", status: "answered" };
      queries.push(answer as (typeof queries)[number]);
      return answer as PatientQuery;
    },
    addComms: vi.fn(async (sent: Partial<CommsMessage>) => {
      // Everything that was sent is kept on the saved message, its `clientRef` included, so a
      // later read can be matched with what was typed.
      const saved = message(sent.body ?? "", { ...sent, fromId: SESSION.clinician.id });
      comms.unshift(saved);
      return saved as CommsMessage;
    }),
  };
  // `queries` is the live array: a test pushes into it to let a patient write, and the screen
  // learns of it at its next read.
  return { db, answerQuery, queries };
}

/** As the screen does, it waits for the conversations. */
function Pane({ of }: { of: ThreadKey }) {
  // The hook is called above `ThreadPane`, whose content is keyed by the conversation. When only
  // `of` changes, the field is mounted anew but the chats are not, so a message on its way isn't
  // forgotten.
  const chats = useChats();
  return chats.verdict.kind === "rows" && <ThreadPane thread={of} chats={chats} />;
}

const open = (of: ThreadKey, given: Given) => renderStaff(<Pane of={of} />, given);
const reply = page.getByRole("textbox", { name: "Reply…" });
/**
 * `hasText` finds a part of the text, so one bubble may match several. Where two have the same
 * words, the test picks one with `.last()`.
 */
const bubble = (text: string) => page.getByRole("listitem").filter({ hasText: text });
/** It stays for some seconds before another message may take its place. */
const closeFailure = () => page.getByRole("button", { name: "Hide message" }).click();

test("an answer goes to the patient and quotes the message that were open at the press, whatever is typed meanwhile", async () => {
  // The clinic's answer is held back until `resolve`, so that the test can type on and change the
  // conversation while the message is under way.
  const answered = Promise.withResolvers<void>();
  const { db, answerQuery } = clinic(vi.fn(() => answered.promise));
  const { show } = await open("patient:ali", { db });
  await page.getByRole("button", { name: "Reply", exact: true }).first().click();
  await userEvent.keyboard("On Monday{Enter}");
  await expect.element(bubble("On Monday")).toMatchTextContent("Sending…");
  await expect.element(reply).toHaveValue("");
  await userEvent.type(reply, "and bring the X-ray");

  // Sara's field must show neither Ali's draft nor his quote. Ali's answer is then confirmed while
  // hers is open, and that must leave her text alone.
  await show(<Pane of="patient:sara" />);
  await expect.element(reply).toHaveValue("");
  await expect.element(page.getByText("Replying to")).not.toBeInTheDocument();
  await userEvent.type(reply, "Only a little");
  answered.resolve();
  await expect.element(page.getByText("Reply sent")).toBeVisible();
  await expect.element(reply).toHaveValue("Only a little");
  await expect.element(page.getByText("On Monday")).not.toBeInTheDocument();

  // Back with Ali, what was typed after the press is still there, and his bubble is no longer
  // waiting.
  await show(<Pane of="patient:ali" />);
  await expect.element(reply).toHaveValue("and bring the X-ray");
  await expect.element(bubble("On Monday")).not.toMatchTextContent("Sending…");
  // The third argument is the quoted question, though the quote had left the field at the press.
  // Exactly one call is expected.
  expect(answerQuery.mock.calls).toEqual([
    ["ali", "On Monday", "ali asks", { clientRef: expect.any(String), upTo: "ali asks" }],
  ]);
});

test("an answer that isn't confirmed is in the field again, and sent once more it is the same one", async () => {
  // Only the first call rejects. After that the bare mock gives undefined, which `clinic()` takes
  // as success.
  const { db, answerQuery } = clinic(vi.fn().mockRejectedValueOnce(staffFailure("/answer", 502)));
  await open("patient:ali", { db });
  await userEvent.type(reply, "On Monday{Enter}");
  await expect.element(page.getByRole("alert")).toMatchTextContent("hasn’t confirmed");
  await expect.element(reply).toHaveValue("On Monday");
  await userEvent.type(reply, "{Enter}");
  await expect.element(page.getByText("Reply sent")).toBeVisible();
  await userEvent.type(reply, "On Monday{Enter}");
  await expect.poll(() => answerQuery.mock.calls.length).toBe(3);
  // The fourth argument holds `clientRef` and `upTo`. The second press repeats the failed message
  // and must send both unchanged. The third has the same words but follows a success, so it is a
  // new message and needs a new reference.
  const [first, again, another] = answerQuery.mock.calls.map((args: unknown[]) => args[3]);
  expect(again).toEqual(first);
  expect(another).not.toEqual(first);
});

/** Does the work, once for each reference, and then loses the answers, as long as `isLost`. */
function losingClinic() {
  // This clinic keeps the first text that comes under a reference. If "One pill" was stored and
  // "One pill after food" follows with the same `clientRef`, the map gives back "One pill" and
  // `queries` doesn't grow.
  const { db, queries } = clinic();
  const made = new Map<string, PatientQuery>();
  // An object, so that a test can switch the network back on after the mock has been made.
  const network = { isLost: true };
  const answerQuery = vi.fn(async (...args: Parameters<typeof db.answerQuery>) => {
    const clientRef = (args[3] as { clientRef: string }).clientRef;
    const answer = made.get(clientRef) ?? (await db.answerQuery(...args));
    made.set(clientRef, answer);
    // It throws after the work is done: the message is in `queries`, but its sender sees a
    // failure.
    if (network.isLost) throw staffFailure("/answer", 502);
    return answer;
  });
  // What the clinic really has, in the order of arrival, whatever the screen shows.
  const said = () => queries.filter((one) => one.authorRole === "clinician").map(({ body }) => body);
  return { db: { ...db, answerQuery }, said, network };
}

test("after a lost answer the conversation is read, and a message that is there has left the field", async () => {
  const { db, said } = losingClinic();
  await open("patient:ali", { db });
  // Nothing is sent a second time here. The sending fails with 502, but the patient's messages can
  // still be read, and finding the text among them is enough to report it as sent.
  await userEvent.type(reply, "One pill{Enter}");
  await expect.element(page.getByText("Reply sent")).toBeVisible();
  await expect.element(reply).toHaveValue("");
  await expect.element(bubble("One pill")).not.toMatchTextContent("Sending…");
  expect(said()).toEqual(["One pill"]);
});

test.each([
  ["a longer text", " after food", "after food"],
  ["a corrected text", "{Backspace}{Backspace}{Backspace}{Backspace}tablet", "One tablet"],
])(
  "a message that arrives unseen is never sent twice: of %s only what is new stays",
  async (_, typed, rest) => {
    const { db, said, network } = losingClinic();
    // With this read failing too, nothing tells the screen that "One pill" arrived, so the text
    // has to come back into the field.
    db.getPatientQueries.mockRejectedValue(new TypeError("Failed to fetch"));
    await open("patient:ali", { db });
    await userEvent.type(reply, "One pill{Enter}");
    await expect.element(reply).toHaveValue("One pill");
    await userEvent.type(reply, typed);
    // The changed text now goes out under the first reference and the clinic answers "One pill".
    // From "One pill after food" only "after food" is left. Four backspaces and "tablet" make "One
    // tablet", which stays whole.
    network.isLost = false;
    await userEvent.keyboard("{Enter}");
    await expect.element(page.getByText(/^Your first message had arrived/)).toBeVisible();
    await expect.element(reply).toHaveValue(rest);
    // The rest is a message of its own with a new reference. Under the old one the clinic would
    // answer "One pill" again and never store it.
    await userEvent.keyboard("{Enter}");
    await expect.element(reply).toHaveValue("");
    await expect.poll(said).toEqual(["One pill", rest]);
  },
);

test("a message leaves the field as soon as the conversation shows it", async () => {
  const { db } = losingClinic();
  db.getPatientQueries.mockRejectedValue(new TypeError("Failed to fetch"));
  await open("patient:ali", { db });
  await userEvent.type(reply, "One pill{Enter}");
  await expect.element(reply).toHaveValue("One pill");
  await closeFailure();
  // Leaving the field and coming back makes the screen read again. `getPatientQueries` still
  // fails, so the message is found through the list of all patients' questions. Nothing was typed
  // since, so no words are left over and the field is emptied.
  await bubble("When?").click();
  await reply.click();
  await expect.element(page.getByText("Your message has arrived")).toBeVisible();
  await expect.element(reply).toHaveValue("");
});

test("an answer gives up after half a minute", async () => {
  const { db } = clinic(vi.fn(() => new Promise(() => {})));
  await open("patient:ali", { db });
  await userEvent.type(reply, "One pill");
  // Faked only now, before the press, so that the time limit of this sending runs on the fake
  // clock. The promise of the clinic never settles, and nothing but that limit can end the wait.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  await userEvent.keyboard("{Enter}");
  // 29,900 ms are still within the limit and the field is empty; 200 more make 30,100 and the text
  // is back.
  await vi.advanceTimersByTimeAsync(29_900);
  expect((reply.element() as HTMLTextAreaElement).value).toBe("");
  await vi.advanceTimersByTimeAsync(200);
  await expect.element(reply).toHaveValue("One pill");
});

// `upTo` names the last question that the answer covers. One that appeared right before the press
// can't have been read, so at 0 ms it is still "ali asks"; after 2000 ms it is "new".
test.each([
  ["at once, not for a question that has just come", 0, "ali asks"],
  ["later, for that one too", 2000, "new"],
])("an answer counts for what its writer has had time to read: %s", async (_, readingMs, upTo) => {
  const { db, answerQuery, queries } = clinic();
  // The timers are faked before the screen opens, so that the time for reading passes only when
  // the test moves it on.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  await open("patient:ali", { db });
  await userEvent.type(reply, "On Monday");
  // The new question comes when the answer is already typed, and has to be visible before the
  // reading time counts.
  queries.push({ ...question("ali", "The bleeding won’t stop"), id: "new" });
  reloadScreen();
  await expect.element(bubble("The bleeding")).toBeVisible();
  await vi.advanceTimersByTimeAsync(readingMs);
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => answerQuery.mock.lastCall?.[3 as never]).toMatchObject({ upTo });
});

test("whoever begins an answer sees what the patient or another dentist has written since", async () => {
  const { db, queries } = clinic();
  await open("patient:ali", { db });
  await reply.click();
  await bubble("When?").click();
  // There is no `reloadScreen` here: coming back to the field must itself bring the new question.
  queries.push({ ...question("ali", "It bleeds!"), id: "new" });
  await reply.click();
  await expect.element(bubble("It bleeds!")).toBeVisible();
});

test("receptionists read what patients ask, and write only to the team", async () => {
  const { db } = clinic();
  const { show } = await open("patient:ali", { db, session: { role: "receptionist" } });
  await expect.element(bubble("When?")).toBeVisible();
  await expect
    .element(page.getByRole("heading").getByRole("link"))
    .toHaveAttribute("href", "/app/profiles?id=ali");
  await expect.element(page.getByText("Read-only — patient replies are sent by clinicians.")).toBeVisible();
  await expect.element(page.getByRole("textbox")).not.toBeInTheDocument();
  // Without `exact` this also rules out a button that merely has "Reply" in its name.
  await expect.element(page.getByRole("button", { name: "Reply" })).not.toBeInTheDocument();
  await show(<Pane of="patient:nobody" />);
  await expect.element(page.getByText("No messages yet.", { exact: true })).toBeVisible();
  await show(<Pane of="all" />);
  await expect.element(page.getByRole("textbox", { name: "Message…" })).toBeVisible();
});

test("messages of somebody who has left the clinic keep their name", async () => {
  const { db } = clinic();
  // Nobody in the staff list has the id "omar", so bubble and heading can take his name only from
  // `fromName` on the message.
  const getComms = async () =>
    [message("Bye", { fromId: "omar", fromName: "Omar", audience: "direct", toId: "me" })] as CommsMessage[];
  await open("team:omar", { db: { ...db, getComms } });
  await expect.element(bubble("Bye")).toMatchTextContent("Omar");
  await expect.element(page.getByRole("heading", { name: "Omar" })).toBeVisible();
});

test("a chat with somebody who has left can be read, and nothing new be written", async () => {
  const { db } = clinic();
  // The message carries both names of its writer. The screen is in Arabic, so the heading shows
  // the Arabic one.
  const former = { id: "hayder", fullName: "Hayder", fullNameAr: "حيدر" };
  const getComms = async () => [
    message("Allergic to latex", { fromId: "hayder", toId: "me", audience: "direct", former }),
  ];
  await open("team:hayder", { db: { ...db, getComms }, lang: "ar" });
  await expect.element(bubble("Allergic to latex")).toBeVisible();
  await expect.element(page.getByRole("heading", { name: "حيدر" })).toBeVisible();
  await expect.element(page.getByText("من الزملاء السابقين")).toBeVisible();
  await expect.element(page.getByText("لا يمكن كتابة رسائل جديدة")).toBeVisible();
  await expect.element(page.getByRole("textbox")).not.toBeInTheDocument();
});

test("a message to the team keeps its topic for the next one, but not the patient and that it was urgent", async () => {
  skipPauses();
  const { db } = clinic();
  await open("all", { db });
  await expect
    .element(bubble("Old news"))
    .toMatchTextContent("Quoted messageQuoted messageShared · 1Old news");
  await page.getByRole("button", { name: "Add topic, patient or urgent tag" }).click();
  await page.getByRole("combobox", { name: "Topic" }).selectOptions("schedule");
  const about = page.getByRole("combobox", { name: "About patient (optional)" });
  await about.fill("Ali");
  await page.getByRole("option", { name: "Ali" }).click();
  const urgent = page.getByRole("button", { name: "Urgent" });
  await urgent.click();
  // Shift and Enter make a new line, where Enter alone would send. The clinic gets
  // "Closed\ntoday"; the bubble is matched with a space, as white space is normalised.
  await userEvent.type(page.getByRole("textbox", { name: "Message…" }), "Closed{Shift>}{Enter}{/Shift}today");
  // The first press empties the field, so the second has nothing to send: `addComms` is expected
  // to have one call.
  await page.getByRole("button", { name: "Send" }).dblClick();
  await expect.element(bubble("Closed today")).toMatchTextContent("UrgentSchedule");
  await expect.element(page.getByRole("link", { name: "Open profile: Ali" })).toBeVisible();
  await expect.element(urgent).toHaveAttribute("aria-pressed", "false");
  await expect.element(about).toHaveValue("");
  await expect.element(page.getByRole("combobox", { name: "Topic" })).toHaveValue("schedule");
  expect(db.addComms.mock.calls).toEqual([
    [
      {
        ...{ toId: null, audience: "everyone", recipients: [], patientId: "ali", topic: "schedule", ref: "" },
        ...{ body: "Closed\ntoday", urgent: true, replyTo: null, clientRef: expect.any(String) },
      },
    ],
  ]);

  // Choosing a patient takes the focus out of the field, and pressing the button keeps it out.
  // After the sending it has to be back, so that one can type on.
  const field = page.getByRole("textbox", { name: "Message…" });
  await field.fill("Come tomorrow");
  await about.fill("Ali");
  await page.getByRole("option", { name: "Ali" }).click();
  await page.getByRole("button", { name: "Send" }).click();
  await expect.element(field).toHaveFocus();
});

test("a message that is sent about another patient after a lost answer isn't taken for the first one", async () => {
  skipPauses();
  const { db } = clinic();
  const { addComms, getComms } = db;
  // The message is stored first and the answer is lost after that, as in `losingClinic`.
  const losing = vi.fn(async (sent: Partial<CommsMessage>): Promise<CommsMessage> => {
    await addComms(sent);
    throw staffFailure("/comms", 502);
  });
  const network = { addComms: losing, getComms: vi.fn(getComms) };
  await open("all", { db: { ...db, ...network } });
  const field = page.getByRole("textbox", { name: "Message…" });
  const choose = async (name: string) => {
    await page.getByRole("combobox", { name: "About patient (optional)" }).fill(name);
    await page.getByRole("option", { name }).click();
  };
  await page.getByRole("button", { name: "Add topic, patient or urgent tag" }).click();
  await choose("Ali");
  // The read after the failure fails as well, once. Otherwise the message would be found at once
  // and the text wouldn't come back.
  network.getComms.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  await userEvent.type(field, "Penicillin allergy{Enter}");
  await expect.element(field).toHaveValue("Penicillin allergy");
  // The words stay the same and only the patient changes. The reload then shows the message about
  // Ali, but the one in the field is about Sara: it must not count as arrived, or she would never
  // get hers.
  await choose("Sara");
  reloadScreen();
  await expect.element(bubble("Penicillin allergy")).toMatchTextContent("Ali");
  await expect.element(field).toHaveValue("Penicillin allergy");
  // From here on the answers come through. Both bubbles have the same words, and the newer one is
  // the last.
  losing.mockImplementation(addComms);
  await userEvent.type(field, "{Enter}");
  await expect.element(bubble("Penicillin allergy").last()).toMatchTextContent("Sara");
});

const button = (name: string) => page.getByRole("button", { name, exact: true });
const bubbles = () => page.getByRole("listitem").elements();

test("a conversation of the team is read on backwards, a year at a time, to its beginning", async () => {
  const { db } = clinic();
  const direct = { audience: "direct", toId: "me" } as const;
  // The first batch holds only a message to everyone, nothing between Hala and the reader. The
  // second has two of hers.
  const years: CommsMessage[][] = [
    [message("To all in 2023", { createdAt: "2023-05-01T09:00:00.000Z" })],
    [
      message("Hala in 2022", { ...direct, createdAt: "2022-06-01T09:00:00.000Z" }),
      message("Hala in May 2022", { ...direct, createdAt: "2022-05-01T09:00:00.000Z" }),
    ],
  ];
  // ISO times compare as text. Before 2025-03-09 it gives the first batch, before 2023-05-01 the
  // second, and before 2022-05-01 nothing, which is the beginning.
  const getOlderComms = vi.fn(async (before: string) => {
    if (before < "2022-06") return [];
    return (before < "2023-06" ? years[1] : years[0]) ?? [];
  });
  const now = message("Hala now", direct);
  const getComms = vi.fn(async () => [now]);
  getOlderComms.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  await open("team:hala", { db: { ...db, getComms, getOlderComms } });
  await button("Older messages").click();
  await expect.element(page.getByText("Older messages could not be loaded")).toBeVisible();

  // The button is focused and pressed with Enter, as with a keyboard. It goes away while messages
  // load, so the focus must move to "Hala now", the oldest message shown until then.
  (button("Try again").element() as HTMLElement).focus();
  // Somebody writes while they load.
  getComms.mockResolvedValue([
    message("Hala again", { ...direct, createdAt: "2025-03-09T08:00:00.000Z" }),
    now,
  ]);
  reloadScreen();
  await userEvent.keyboard("{Enter}");
  await expect.element(bubble("Hala in May 2022")).toBeVisible();
  await expect.element(bubble("Hala again")).toBeVisible();
  await expect.element(bubble("Hala now")).toHaveFocus();
  // The first call is the one that failed. One press then made two reads: the batch of 2023 had
  // nothing for this conversation, so the screen went on from its oldest message by itself.
  expect(getOlderComms.mock.calls.slice(1)).toEqual([[now.createdAt], ["2023-05-01T09:00:00.000Z"]]);

  await button("Older messages").click();
  await expect.element(page.getByText("The conversation begins here")).toBeVisible();
  // The clinic's list has moved on by a month.
  getComms.mockResolvedValue([message("Hala again", { ...direct, createdAt: "2025-03-09T08:00:00.000Z" })]);
  reloadScreen();
  // The third read is the one without "Hala now": one came at opening and one with each reload.
  // Counting bubbles earlier would only see the old state. Four must remain, "Hala now" among
  // them, although the clinic's list has dropped it.
  await expect.poll(() => getComms.mock.calls.length).toBe(3);
  await expect.poll(bubbles).toHaveLength(4);
});

test.each([
  ["a new clinic", [], "The conversation begins here"],
  ["a clinic that paused for a year", [message("Long ago", {})], "Older messages"],
])("older messages are offered where there are some: %s", async (_, older, offered) => {
  // Dated at the moment of the test, so that it is later than "Long ago" with its fixed date.
  // Nobody presses anything: the offer has to follow from what `getOlderComms` answers.
  const now = message("First", { createdAt: new Date().toISOString() });
  const calls = { getComms: async () => [now], getOlderComms: async () => older };
  await open("all", { db: { ...clinic().db, ...calls } });
  await expect.element(page.getByText(offered)).toBeVisible();
});

test("an opened conversation has all of the patient's messages, each once, and says so when only the newest are here", async () => {
  const { db, queries } = clinic();
  const early = { ...question("ali", "In 2019"), id: "early", createdAt: "2019-05-01T09:00:00.000Z" };
  const own = [early, queries[0]] as PatientQuery[];
  // The first read of the patient's own messages fails and the later ones give `own`. Until then
  // "When?" comes from the list of all patients' questions.
  db.getPatientQueries.mockRejectedValueOnce(new TypeError("Failed to fetch")).mockResolvedValue(own);
  await open("patient:ali", { db });
  await expect.element(bubble("When?")).toBeVisible();
  await button("Try again").click();
  await expect.element(bubble("In 2019")).toBeVisible();
  await expect.element(page.getByText("The conversation begins here")).toBeVisible();
  // `getPatientQueries` keeps answering `own`, without this question, so it can arrive only
  // through the common list. "When?" is in both and must count once, which makes three bubbles.
  queries.push({ ...question("ali", "It bleeds!"), id: "new" });
  reloadScreen();
  await expect.element(bubble("It bleeds!")).toBeVisible();
  expect(bubbles()).toHaveLength(3);
});

test("nobody reads that there are no messages before all have been read", async () => {
  const { db } = clinic();
  const answer = Promise.withResolvers<PatientQuery[]>();
  // Three states follow one another: waiting, failed, and read but empty. Only the last may say
  // that there are no messages.
  db.getPatientQueries.mockReturnValueOnce(answer.promise).mockResolvedValue([]);
  const none = page.getByText(/^No messages yet/);
  await open("patient:nobody", { db });
  await expect.element(page.getByText("Loading older messages…")).toBeVisible();
  await expect.element(none).not.toBeInTheDocument();
  answer.reject(new TypeError("Failed to fetch"));
  await expect.element(page.getByText("Older messages could not be loaded")).toBeVisible();
  await expect.element(none).not.toBeInTheDocument();
  await button("Try again").click();
  await expect.element(none).toBeVisible();
});

test("nobody reads that there are no messages while only the last year's have been read", async () => {
  const long = message("To all, long ago", { createdAt: "2023-05-01T09:00:00.000Z" });
  // `long` went to everyone, so it proves that the clinic has older messages without being one of
  // Hala's. After it is read, asking for what came before its own time gives nothing, as the
  // comparison is strict. Only then is the beginning reached.
  const getOlderComms = async (before: string) => (before > long.createdAt ? [long] : []);
  await open("team:hala", { db: { ...clinic().db, getComms: async () => [], getOlderComms } });
  await expect.element(button("Older messages")).toBeVisible();
  const none = page.getByText(/^No messages yet/);
  await expect.element(none).not.toBeInTheDocument();
  await button("Older messages").click();
  await expect.element(none).toBeVisible();
});

test("a patient's conversation is found by their phone number too", async () => {
  const about = { nameAr: "", openCount: 0, lastAt: "2025-03-09T07:00:00.000Z" };
  const patientThreads = [
    { ...about, pid: "ali", name: "Ali", phone: "07701234567" },
    { ...about, pid: "sara", name: "Sara", phone: "07709999999" },
  ];
  await renderStaff(
    <ThreadList {...{ patientThreads }} patients={[]} teamThreads={[]} selectedKey="" onSelect={() => {}} />,
  );
  // These are the Arabic digits for 0770123. Ali's number begins with them, while Sara's shares
  // only 0770.
  await page.getByRole("searchbox").fill("٠٧٧٠١٢٣");
  await expect.element(page.getByRole("button", { name: "Sara" })).not.toBeInTheDocument();
  await expect.element(page.getByRole("button", { name: "Ali" })).toBeVisible();
});

test("a patient's name stands in the heading in its own direction, in full where there is room", async () => {
  const { db } = clinic();
  // The file keeps the id "ali" and takes an Arabic name, while the screen isn't opened in Arabic.
  // The direction must therefore come from the name.
  const listPatients = async () => [{ ...patients[0], fullName: "سارة علي حسين" }] as Patient[];
  await open("patient:ali", { db: { ...db, listPatients } });
  const name = page.getByRole("heading", { name: "سارة علي حسين" });
  await expect.element(name).toBeVisible();
  const heading = name.element();
  expect(getComputedStyle(heading).direction).toBe("rtl");
  // The two widths are equal only if nothing of the name is cut off.
  expect(heading.scrollWidth).toBe(heading.clientWidth);
});
