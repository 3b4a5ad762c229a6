/*
 * Sends a body of 75 MiB to one route after another, and checks both the status and how many
 * pieces were pulled from the sender before the answer came. Each case goes out twice to the same
 * clinic: first as a stream of unknown length, then with its length in a header. Where the caller
 * or the address is refused, that status comes instead of 413.
 */
import { expect, test } from "vitest";
import { openClinic, origin, type Person } from "../clinic-fixture.ts";

const MIB = 1024 * 1024;
const AVATAR = "/api/staff/avatar";
const photo = { contentType: "image/png", bytes: MIB };

// How much is read of a body of 75 MiB. Pieces have 1 MiB, and streams read one ahead.
test.each<[string, Person | null, string, string, number, number]>([
  ["from a stranger", null, "POST", "/api/staff/consent", 401, 0],
  ["for a route that this person may not use", "dentist", "POST", "/api/staff/exports", 403, 0],
  ["for an unknown path", "dentist", "POST", "/api/staff/nothing", 404, 0],
  ["from a dentist", "dentist", "POST", "/api/staff/consent", 413, 4],
  ["for the sign-in", null, "POST", "/hosted-auth/sign-in", 413, 0],
  ["for a visitor's booking", null, "POST", "/api/site/booking", 413, 0],
  ["for the public question", null, "POST", "/api/auth/email-exists", 413, 0],
  ["for a made-up link", null, "POST", "/hosted-auth/new-password?link=x", 410, 0],
  ["for a made-up upload address", null, "PUT", "/uploads/x", 403, 0],
  ["with a photo that was declared smaller", "dentist", "PUT", AVATAR, 413, 1],
])("a large body %s is read no further than needed", async (_name, person, method, path, status, read) => {
  const clinic = openClinic({ uploadAddresses: "api" });
  // The one address serves both sends, so a refused upload must not use it up. It was asked for
  // with a size of 1 MiB, which makes the second piece one too many.
  const address = path === AVATAR ? (await clinic.as("dentist")("POST", path, photo)).body.url : path;
  const headers = new Headers({ "x-client-key": "tavrin-local" });
  if (person) headers.set("authorization", `Bearer ${clinic.session(person).access_token}`);
  if (path === AVATAR) headers.set("content-type", photo.contentType);
  const send = async (more: Record<string, string>) => {
    let sent = 0;
    const body = new ReadableStream({
      pull(controller) {
        if (sent++ < 75) controller.enqueue(Buffer.alloc(MIB, "\x89PNG\r\n\x1a\n", "latin1"));
        else controller.close();
      },
    });
    const request = { method, headers: { ...Object.fromEntries(headers), ...more }, body, duplex: "half" };
    const answer = await clinic.fetch(new Request(origin + address, request as RequestInit));
    return { status: answer.status, sent };
  };
  const inPieces = await send({});
  expect(inPieces.status).toBe(status);
  // One is added for the piece that crosses the limit, and one for the piece read ahead. With the
  // 4 MiB of a signed-in dentist, the fifth piece is refused while a sixth may be waiting: 4 + 2.
  expect(inPieces.sent).toBeLessThanOrEqual(read + 2);
  // Where the length is told, nothing needs to be read.
  const withLength = await send({ "content-length": String(75 * MIB) });
  expect(withLength.status).toBe(status);
  expect(withLength.sent).toBeLessThanOrEqual(1);
});
