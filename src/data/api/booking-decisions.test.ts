/*
 * Follows a decision from its request to the booking or the error it ends in. Successful answers
 * may wrap the booking or be the booking itself. Failures are checked through their message,
 * because the refusal's reason is read back out of that text.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json, lines, scriptFetch, status } from "../requests/fetch-fixture.ts";
import { statusOf } from "../requests/request-errors.ts";
import { approveRequestRaw, declineRequestRaw, refusalReasonOf } from "./booking-decisions.ts";

afterEach(() => vi.unstubAllGlobals());

test("both forms of a successful answer give the booking", async () => {
  const answers = [json({ reservation: { id: "r1" } }), json({ id: "r1" })];
  // Each request takes the next answer, so the approval meets the wrapped booking and the refusal
  // the bare one. The space in the id shows that it is encoded in the path.
  const sent = scriptFetch(() => answers.shift() ?? status(404));
  expect(await approveRequestRaw("r 1")).toEqual({ id: "r1" });
  expect(await declineRequestRaw("r 1", "مغلق")).toEqual({ id: "r1" });
  expect(lines(sent)).toEqual([
    "POST /api/staff/reservations/r%201/approve",
    "POST /api/staff/reservations/r%201/decline",
  ]);
  expect(sent.map(({ init }) => init?.body)).toEqual(["{}", '{"reason":"مغلق"}']);
});

// A reason has to be lower-case letters and underscores. "Already-declined" has a capital and a
// hyphen, so it stays out of the message and is read back as null. The last two rows succeed by
// status but carry no booking id.
test.each([
  [json({ reason: "already_declined" }, 409), "refused [already_declined] → 409", "already_declined"],
  [json({ reason: "Already-declined" }, 409), "refused → 409", null],
  [status(403), "refused → 403", null],
  [json({}), "unreadable body → 200", null],
  [status(200), "unreadable body → 200", null],
])("a failure has the server's reason, if there is one (%#)", async (answer, message, reason) => {
  scriptFetch(() => answer);
  const error = await approveRequestRaw("r1").catch((error) => error);
  expect(error).toEqual(new Error(`booking:approve approve ${message}`));
  expect(refusalReasonOf(error)).toBe(reason);
  expect(statusOf(error)).toBe(answer.status);
});

test("a connection that breaks before or during the answer is a network error", async () => {
  // This body breaks only when it is read, after a response with status 200 has already arrived.
  const broken = new ReadableStream({ pull: (stream) => stream.error(new TypeError("network error")) });
  const answers = [() => Promise.reject(new TypeError("failed")), () => new Response(broken)];
  for (const answer of answers) {
    scriptFetch(answer);
    await expect(declineRequestRaw("r1", "")).rejects.toMatchObject({ name: "ApiNetworkError" });
  }
});
