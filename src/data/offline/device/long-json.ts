// To write thousands of rows as JSON takes longer than a key press may wait. A long list is written in pieces, between
// which the page does what is more urgent.

const ROWS_AT_ONCE = 500;

const encoder = new TextEncoder();

/** What `JSON.stringify` gives for the value, as bytes. Long may be the lists that stand in the fields of a record. */
export async function longJson(value: unknown): Promise<Uint8Array<ArrayBuffer>> {
  const isRecord = typeof value === "object" && value !== null && !Array.isArray(value);
  const fields = isRecord ? Object.entries(value) : [];
  if (!fields.some(([, field]) => isLong(field))) return encoder.encode(JSON.stringify(value));
  const pieces: Uint8Array[] = [];
  const write = (text: string) => pieces.push(encoder.encode(text));
  let before = "{";
  for (const [name, field] of fields) {
    const start = `${before}${JSON.stringify(name)}:`;
    if (isLong(field)) {
      write(start);
      await writeList(field, write);
    } else {
      const json = JSON.stringify(field);
      if (json === undefined) continue;
      write(start + json);
    }
    before = ",";
  }
  write("}");
  return joined(pieces);
}

const isLong = (field: unknown): field is unknown[] => Array.isArray(field) && field.length > ROWS_AT_ONCE;

async function writeList(rows: unknown[], write: (text: string) => void): Promise<void> {
  for (let at = 0; at < rows.length; at += ROWS_AT_ONCE) {
    write((at === 0 ? "[" : ",") + JSON.stringify(rows.slice(at, at + ROWS_AT_ONCE)).slice(1, -1));
    await nextTask();
  }
  write("]");
}

function joined(pieces: Uint8Array[]): Uint8Array<ArrayBuffer> {
  const all = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    all.set(piece, at);
    at += piece.length;
  }
  return all;
}

/** Timers would be slowed down in a page that nobody looks at. */
const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
