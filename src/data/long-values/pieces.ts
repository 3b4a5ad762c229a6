// Splits a value for the way between page and worker. Copying thousands of rows at once would hold up the page, so a
// long list, alone or in a field of a record, is sent in pieces.

const ROWS_AT_ONCE = 500;

export type Piece =
  { field: string; value: unknown } | { field: string; rows: unknown[] } | { isRecord: boolean };

export const hasLongList = (value: unknown): boolean =>
  isLongList(value) || fieldsOf(value).some(([, part]) => isLongList(part));

export function* piecesOf(value: unknown): Generator<Piece> {
  const fields = fieldsOf(value);
  const isRecord = fields.length > 0;
  for (const [field, part] of isRecord ? fields : [["", value] as const]) {
    if (!isLongList(part)) yield { field, value: part };
    else {
      for (let at = 0; at < part.length; at += ROWS_AT_ONCE)
        yield { field, rows: part.slice(at, at + ROWS_AT_ONCE) };
    }
  }
  yield { isRecord };
}

/** Takes the pieces one by one. With the last one `done` gets the value. */
export function joinPieces(done: (value: unknown) => void): (piece: Piece) => void {
  const fields: Record<string, unknown> = {};
  return (piece) => {
    if ("isRecord" in piece) done(piece.isRecord ? fields : fields[""]);
    else if ("value" in piece) fields[piece.field] = piece.value;
    else ((fields[piece.field] ??= []) as unknown[]).push(...piece.rows);
  };
}

const isLongList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.length > ROWS_AT_ONCE;

const fieldsOf = (value: unknown): [string, unknown][] =>
  typeof value === "object" && value !== null && !Array.isArray(value) ? Object.entries(value) : [];
