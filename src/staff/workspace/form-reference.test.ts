/*
 * Plays forms against a small clinic in memory, to check how many records one form makes and what
 * people are told when saving fails. `pay` sends a payment through the form's `save` to `create`,
 * which takes the next planned outcome and files the payment under its reference; `sums` then
 * shows what the clinic holds. Tests about changed fields pass a `change` function as well and
 * look at what reaches it. The later tests hand errors to `whyNotSaved` and compare the texts.
 * Connectivity is state shared by the whole module, so a test that marks the clinic unreachable
 * marks it reachable again at its end.
 */
import { expect, test, vi } from "vitest";
import { markReachable, markUnreachable } from "../../data/offline/sync-status.ts";
import { QueueWriteFailedError } from "../../data/offline/writes/write-queue.ts";
import { OfflineStoreUnavailableError } from "../../data/offline/writes/write-through.ts";
import { ApiNetworkError } from "../../data/requests/api-fetch.ts";
import { type FormReference, newFormReference, whyNotSaved } from "./form-reference.ts";

type Payment = { id: string; amountIqd: number; payer: string };
type Sent = Omit<Payment, "id"> & { clientRef: string };

/** A clinic that makes one record for each reference. `outcomes` are those of the requests, in order. */
function clinic(...outcomes: ("answer lost" | "request lost" | "refused" | "waits")[]) {
  const made = new Map<string, Payment>();
  // The order of the steps is the point: "waits", "refused" and "request lost" leave before
  // anything is stored, "answer lost" only afterwards. Once the planned outcomes are used up,
  // `shift` gives undefined and the request simply succeeds.
  async function create({ clientRef, ...fields }: Sent): Promise<Payment> {
    const outcome = outcomes.shift();
    if (outcome === "waits") return { id: "pending:1", ...fields };
    if (outcome === "refused") throw new Error("/payments → 400");
    if (outcome === "request lost") throw new TypeError("Failed to fetch");
    // A repeated reference gets the record as it was first sent, even when the fields differ now.
    // After 25,000, a repeat with 30,000 is answered with 25,000, and `save` has to notice that
    // difference.
    const payment = made.get(clientRef) ?? { id: `${made.size + 1}`, ...fields };
    made.set(clientRef, payment);
    if (outcome === "answer lost") throw new Error("/payments → 502");
    return { ...payment };
  }
  // A rejection comes back as an ordinary value, so a test can look at the error or go on to the
  // next attempt. No `change` is passed, so differing fields could not be sent on from here.
  const pay = (form: FormReference, amountIqd: number, payer = "") =>
    form.save({ amountIqd, payer }, create).catch((error) => error);
  // Amounts in the order in which the records were made. What a test sends through its own
  // `change` doesn't show here.
  return { create, pay, sums: () => [...made.values()].map(({ amountIqd }) => amountIqd) };
}

test("one form makes one record, and the next one another, also with equal content", async () => {
  // The first request makes record 1 and loses the answer; the next two leave the clinic as it is.
  // The fourth carries the same reference and so gets id 1.
  const { pay, sums } = clinic("answer lost", "refused", "request lost");
  const form = newFormReference();
  // Three characters for three presses of Save, one for each planned outcome.
  for (const _ of "123") expect(await pay(form, 25_000)).toBeInstanceOf(Error);
  expect(await pay(form, 25_000)).toMatchObject({ id: "1" });
  expect(sums()).toEqual([25_000]);
  // The fourth press succeeded and ended the reference, so equal content now makes record 2.
  expect(await pay(form, 25_000)).toMatchObject({ id: "2" });
});

test("a form keeps its reference after a refusal, which may be the answer to a repeated request", async () => {
  // Only the first call is refused; the second falls back to the function that returns a record.
  const create = vi
    .fn(async (_: { clientRef: string }) => ({ id: "1" }))
    .mockRejectedValueOnce(new Error("→ 403"));
  const form = newFormReference();
  await form.save({}, create).catch(() => null);
  await form.save({}, create);
  // The fields are empty, so the two arguments hold nothing but the reference. A refused attempt
  // is no longer unclear, but it stays in the list, and the next save takes its reference from
  // there.
  const [[first], [second]] = create.mock.calls as [[object], [object]];
  expect(second).toEqual(first);
});

test("after an unclear payment that somebody has left alone, the next one counts", async () => {
  const { pay, sums } = clinic("answer lost");
  const form = newFormReference();
  await pay(form, 25_000);
  // Without this, the second payment would go out with the first one's reference and be answered
  // with record 1. The clinic would end up with two payments instead of three.
  form.end();
  await pay(form, 25_000);
  await pay(newFormReference(), 25_000);
  expect(sums()).toEqual([25_000, 25_000, 25_000]);
});

// Each row names the outcomes of the first and second request and the calls that `change` should
// get. A lost request left no record, so the second one makes it with 30,000 and nothing is left
// to change. A record that was made still says 25,000, so the difference follows with the amount
// seen before. A pending record shows what was typed and can't reveal a difference, so the changed
// fields are sent anyway.
test.each([
  ["the request was lost", "request lost", undefined, []],
  [
    "the record had been made",
    "answer lost",
    undefined,
    [["1", { amountIqd: 30_000, seen: { amountIqd: [25_000] } }]],
  ],
  [
    "the record waits on this device",
    "answer lost",
    "waits",
    [["pending:1", { amountIqd: 30_000, seen: { amountIqd: [25_000] } }]],
  ],
] as const)(
  "what is changed after an unclear answer is saved too, when %s",
  async (_, first, next, calls) => {
    const { create, pay } = clinic(...[first, next].filter((outcome) => outcome !== undefined));
    const form = newFormReference();
    const change = vi.fn(async (id: string, changes: object) => ({ id, ...changes }));
    // The payer is the same in both saves, so it must not turn up among the changes.
    await pay(form, 25_000, "Ali");
    const saved = await form.save({ amountIqd: 30_000, payer: "Ali" }, create, change);
    expect(saved).toMatchObject({ amountIqd: 30_000, payer: "Ali" });
    expect(change.mock.calls).toEqual(calls);
  },
);

// With no `change`, or with a refused one, `save` has no new state to compare and tells "older".
// An answer that has the 30,000 tells "changed".
test.each([
  ["there is no way to change it", "older", undefined],
  ["the change is refused", "older", vi.fn().mockRejectedValue(new Error("→ 403"))],
  ["the change is taken", "changed", vi.fn().mockResolvedValue({ amountIqd: 30_000 })],
])(
  "people who changed the form after an earlier attempt had made the record are told what became of it, when %s",
  async (_, told, change) => {
    const { create, pay, sums } = clinic("answer lost");
    const form = newFormReference();
    form.tell = vi.fn();
    await pay(form, 25_000);
    // Even a refused change lets `save` resolve, because the record itself exists. A rejection
    // would suggest that nothing was saved.
    await expect(form.save({ amountIqd: 30_000, payer: "" }, create, change)).resolves.toBeTruthy();
    expect(form.tell).toHaveBeenCalledExactlyOnceWith(told);
    expect(sums()).toEqual([25_000]);
  },
);

test("sent for another patient after a lost answer, a form makes another record and changes nothing of the first one", async () => {
  const made = new Map<string, object>();
  const change = vi.fn();
  const form = newFormReference();
  form.tellElsewhere = vi.fn();
  // The record is stored before the error is thrown, as with a lost answer. A successful call
  // returns the fields just sent, not the stored ones, so `save` finds no difference to pass to
  // `change`.
  const write = (patientId: string | null, body: string, isLost = false) =>
    form
      .save(
        { patientId, body },
        async ({ clientRef, ...fields }) => {
          if (!made.has(clientRef)) made.set(clientRef, fields);
          if (isLost) throw new Error("→ 502");
          return { id: clientRef, ...fields };
        },
        change,
      )
      .catch(() => null);
  // Ali's attempt gets one reference and Sara's another. The third call finds Ali's again and the
  // fourth Sara's, so four requests make two records. When the last one succeeds, Ali's unclear
  // attempt is what `tellElsewhere` reports.
  await write("ali", "Penicillin allergy", true);
  await write("sara", "Penicillin allergy", true);
  await write("ali", "Penicillin allergy", true);
  await write("sara", "Penicillin allergy");
  expect([...made.values()]).toMatchObject([{ patientId: "ali" }, { patientId: "sara" }]);
  expect(change).not.toHaveBeenCalled();
  expect(form.tellElsewhere).toHaveBeenCalledExactlyOnceWith("ali");

  // Whoever only adds the patient means the same record.
  await write(null, "Room 2", true);
  // An attempt without a patient doesn't count as another's, so its reference is used again: one
  // new record, three in all, and no further notice.
  await write("ali", "Room 2");
  expect(made.size).toBe(3);
  expect(form.tellElsewhere).toHaveBeenCalledOnce();

  // That record may be Ali's by now.
  await write(null, "Room 3", true);
  // Shares the reference of the attempt without a patient, which makes the fourth record. For Sara
  // that reference is ruled out altogether, also in the attempt that named nobody, so hers becomes
  // the fifth.
  await write("ali", "Room 3", true);
  await write("sara", "Room 3");
  expect(made.size).toBe(5);
  expect(form.tellElsewhere).toHaveBeenLastCalledWith("ali");
});

test("what is changed before the first answer is there is saved too, and the late answer undoes nothing", async () => {
  const { create } = clinic();
  const form = newFormReference();
  const change = vi.fn(async (id: string, changes: object) => ({ id, ...changes }));
  // Holds back the first answer until the test lets it go, while the clinic has already made the
  // record.
  const answered = Promise.withResolvers<void>();
  const late = async (sent: Sent) => {
    const made = await create(sent);
    await answered.promise;
    return made;
  };
  // Not awaited on purpose. `save` notes its attempt before it first waits, so the next call finds
  // it and uses the same reference.
  const first = form.save({ amountIqd: 25_000, payer: "" }, late, change);
  expect(await form.save({ amountIqd: 30_000, payer: "" }, create, change)).toMatchObject({
    amountIqd: 30_000,
  });
  // By now the second save has sent its change and ended the reference. The late answer is
  // compared with its own 25,000, finds no difference and sends nothing.
  answered.resolve();
  await first;
  expect(change).toHaveBeenCalledExactlyOnceWith("1", {
    amountIqd: 30_000,
    seen: { amountIqd: [25_000] },
  });
});

test("a change without an answer can be saved again", async () => {
  const { create, pay, sums } = clinic("answer lost");
  const form = newFormReference();
  // The record exists, but the request that changes it gets no answer. `save` must reject here: if
  // it resolved, the reference would end and the next save would make a second payment.
  const change = vi.fn().mockRejectedValueOnce(new TypeError("Failed to fetch"));
  const save = () => form.save({ amountIqd: 30_000, payer: "" }, create, change);
  await pay(form, 25_000);
  await expect(save()).rejects.toThrow("Failed to fetch");
  change.mockResolvedValue({ amountIqd: 30_000 });
  expect(await save()).toMatchObject({ id: "1", amountIqd: 30_000 });
  expect(sums()).toEqual([25_000]);
});

test("people who have closed the form are not told that trying again is safe", async () => {
  const { pay } = clinic("answer lost", "answer lost");
  const form = newFormReference();
  const tell = async () => whyNotSaved(await pay(form, 25_000), "en", "Not saved");
  expect(await tell()).toMatch(/it is saved only once/);
  // From here on `save` wraps an unclear failure in an error of its own. Filled in again, a closed
  // form would have another reference, so the promise of "only once" no longer holds.
  form.isLeft = true;
  expect(await tell()).toMatch(/Check whether it is there before/);
});

test("only a refusal is told as not saved", () => {
  // The status is read from the text behind the arrow. 400 and 409 are refusals, 502 is the
  // server's trouble, and 429 and the message without a status count as unclear.
  const told = ["→ 400", "→ 409", "→ 502", "→ 429", "Failed to fetch"].map((message) =>
    whyNotSaved(new Error(message), "en", "Not saved"),
  );
  expect(told.map((text) => text === "Not saved")).toEqual([true, true, false, false, false]);
  // Nobody looks for a fault in their connection when it is the server's.
  expect(told.map((text) => /connection/.test(text))).toEqual([false, false, false, true, true]);
});

test("while the clinic is out of reach people are told that this doesn't wait to be sent", () => {
  const error = new ApiNetworkError("/api/staff/advice", false, null);
  expect(whyNotSaved(error, "en", "Not saved")).toMatch(/hasn’t confirmed this/);
  // The error stays the same; only the known state of the connection changes the text.
  markUnreachable();
  expect(whyNotSaved(error, "en", "Not saved")).toMatch(/without a connection/);
  markReachable();
});

test("what was neither sent nor kept on the device is told as that, also when the form is closed by now", async () => {
  const lost = new ApiNetworkError("/api/staff/comms", true, null);
  const unsent = new OfflineStoreUnavailableError("chat:addComms", lost, true);
  const form = newFormReference();
  form.isLeft = true;
  // Both errors say that nothing went out and nothing was kept. That is a clear outcome, so `save`
  // passes them on unwrapped although the form is closed.
  for (const error of [unsent, new QueueWriteFailedError("chat:addComms")]) {
    const told = await form.save({}, () => Promise.reject(error)).catch((failure) => failure);
    expect(whyNotSaved(told, "en", "Not saved")).toMatch(/^Not recorded, not queued/);
  }
  markUnreachable();
  // The last argument now says that the write may have gone out. The network failure inside it is
  // found through `cause`, which leads to the text for being offline.
  const unanswered = new OfflineStoreUnavailableError("chat:addComms", lost, false);
  expect(whyNotSaved(unanswered, "en", "Not saved")).toMatch(/without a connection/);
  markReachable();
});

test("nobody looks for the fault in their connection when the server has no room left", () => {
  // The code in `cause` is looked at before the status. Otherwise 507 would get the general text
  // for a server with a problem.
  const error = new Error("/api/staff/annotations → 507", { cause: { error: "disk_full" } });
  expect(whyNotSaved(error, "en", "Not saved")).toMatch(/disk is full.* saved only once/);
});

test("nobody is asked to try again with a record that is gone", () => {
  // The text handed in for refusals asks to try again, so it must give way to the one for a
  // missing record.
  expect(whyNotSaved(new Error("/annotations/1 → 404"), "en", "Try again")).toMatch(/no longer there/);
});

test("a refusal is told in the clinic's own words when it has some for people", () => {
  const words = { messageAr: "فقط الطبيب", messageEn: "Only a dentist" };
  // The clinic's words travel in `cause`. With a bare code there, or no cause at all, the text
  // that the caller passed is used.
  const refusal = (cause?: unknown) => new Error("/api/staff/advice/1 → 403", { cause });
  expect(whyNotSaved(refusal(words), "en", "Not saved")).toBe("Only a dentist");
  expect(whyNotSaved(refusal(words), "ar", "Not saved")).toBe("فقط الطبيب");
  expect(whyNotSaved(refusal({ error: "forbidden" }), "en", "Not saved")).toBe("Not saved");
  expect(whyNotSaved(refusal(), "en", "Not saved")).toBe("Not saved");
});
