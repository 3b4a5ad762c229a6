// How many of the pinned sections' tiles have room. It follows from the width of the strip alone, so showing fewer tiles
// can't change the answer.
const TILE_GAP = 10;
const MIN_TILE = 200;
/** The button that opens the others. */
const MORE_BUTTON = 44;

export function fitTiles(width: number, count: number, rows: number): { columns: number; shown: number } {
  const columnsIn = (room: number) => Math.max(1, Math.floor((room + TILE_GAP) / (MIN_TILE + TILE_GAP)));
  const columns = columnsIn(width);
  // A single tile has nothing to give way to.
  if (count <= Math.max(1, columns * rows)) return { columns: Math.min(columns, count), shown: count };
  const fewer = columnsIn(width - MORE_BUTTON - TILE_GAP);
  return { columns: fewer, shown: fewer * rows };
}
