// The arches as a dentist sees them: the patient's right is on the left, in every language. Every tooth is a button.
import type { CSSProperties, KeyboardEvent } from "react";
import type { ToothRecord } from "../../../../data/records/chart.ts";
import { type Dentition, TOOTH_SHAPES, TOOTH_STATUSES } from "../../../../data/tables/chart-constants.ts";
import { isSecondPress } from "../../../../kit/second-press.ts";
import { useWidth } from "../../../../kit/use-width.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./ToothDrawing.module.css";
import { type ChosenTeeth, type ToothMarks, toothInSlot, toothRows } from "./tooth-rows.ts";
import { useToothDescription } from "./use-charted-words.ts";

/**
 * Units of the viewBox, not pixels. Numbers in Tooth depend on them: the frame of 37 by 59 at 1.5
 * leaves 1.5 free on all sides, 20 is half the width, and the sign's 34.5 and 27.5 mirror each
 * other within 62. The svg's maxWidth takes the height per column, so a cell grows to 62 pixels
 * wide at most, 1.55 times its units.
 */
const CELL = { width: 40, height: 62 };
/** Between the upper and the lower arch. */
const GAP = 22;

type ToothDrawingProps = {
  dentition: Dentition;
  marks: ToothMarks;
  /**
   * Kept by slot, not by tooth: which of the two teeth of a place somebody asked to see.
   */
  chosen: ChosenTeeth;
  nameOf: (tooth: string) => string;
  /** The tooth whose panel is open. */
  open: string | null;
  /** Null while teeth are not being selected. */
  selected: readonly string[] | null;
  onPress: (tooth: string) => void;
};

export function ToothDrawing(props: ToothDrawingProps) {
  const { dentition, marks, chosen, nameOf, open, selected, onPress } = props;
  const { t } = useStaff();
  const { box, width } = useWidth();
  const rows = toothRows(dentition, width);
  const columns = Math.max(...rows.map(({ length }) => length));
  // Two rows of 16 teeth make 640 by 146: the upper row ends at 62, the lower one begins at 84,
  // and the line runs between them at 73. Half the height is the middle of the gap as long as both
  // arches have equally many rows.
  const size = { width: CELL.width * columns, height: CELL.height * rows.length + GAP };
  const middle = size.height / 2;
  return (
    <div ref={box} className={styles.box} dir="ltr">
      {/* biome-ignore lint/a11y/useSemanticElements: a drawing can't be a fieldset */}
      <svg
        className={styles.drawing}
        viewBox={`0 0 ${size.width} ${size.height}`}
        style={{ maxWidth: CELL.height * columns }}
        role="group"
        aria-label={t.toothChartTitle}
        data-tooth-svg=""
      >
        <line className={styles.middle} x1={0} x2={size.width} y1={middle} y2={middle} />
        {rows.flatMap((row, y) =>
          row.map((slot, x) => {
            // Of four rows, 0 and 1 are the upper arch. The gap is added once to each lower row,
            // so row 2 begins at 2 * 62 + 22 = 146.
            const isUpper = y < rows.length / 2;
            // The tooth in a slot can change. As the slot is the key, the element stays, and keeps
            // the keyboard focus, when the other tooth takes its place.
            const tooth = toothInSlot(slot, dentition, marks, chosen);
            return (
              <Tooth
                key={slot}
                slot={slot}
                tooth={tooth}
                mark={marks.get(tooth)}
                name={nameOf(tooth)}
                x={x * CELL.width}
                y={y * CELL.height + (isUpper ? 0 : GAP)}
                isUpper={isUpper}
                isOpen={open === tooth}
                isSelected={selected?.includes(tooth)}
                onPress={onPress}
              />
            );
          }),
        )}
      </svg>
    </div>
  );
}

type ToothProps = {
  slot: string;
  tooth: string;
  mark: ToothRecord | undefined;
  name: string;
  x: number;
  y: number;
  isUpper: boolean;
  isOpen: boolean;
  /** Undefined while teeth are not being selected. */
  isSelected: boolean | undefined;
  onPress: (tooth: string) => void;
};

function Tooth(props: ToothProps) {
  const { slot, tooth, mark, name, x, y, isUpper, isOpen, isSelected, onPress } = props;
  const label = useToothDescription(tooth, name, mark);
  // Undefined without a mark, or for a status that isn't in the table; the tooth then gets neither
  // colour nor sign.
  const status = TOOTH_STATUSES.find(({ id }) => id === mark?.status);

  // The browser makes no click out of a key pressed on a g element, whatever its role. Space would
  // scroll the page as well, and a key held down would select and deselect the tooth in turn, so
  // repeats are dropped.
  function onKeyDown(event: KeyboardEvent): void {
    if (event.key !== "Enter" && event.key !== " ") return;
    event.preventDefault();
    if (!event.repeat) onPress(tooth);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: there are no button elements in a drawing
    <g
      role="button"
      tabIndex={0}
      aria-label={label}
      {...(isSelected === undefined
        ? { "aria-haspopup": "dialog", "aria-expanded": isOpen }
        : { "aria-pressed": isSelected })}
      className={styles.tooth}
      style={status && ({ "--tooth": status.color } as CSSProperties)}
      transform={`translate(${x} ${y})`}
      onClick={(event) => isSecondPress(event) || onPress(tooth)}
      onKeyDown={onKeyDown}
      data-tooth={tooth}
      data-tooth-slot={slot}
      data-tooth-status={mark?.status ?? "none"}
      data-tooth-selected={isSelected ? "1" : undefined}
      data-tooth-open={isOpen ? "1" : undefined}
      data-tooth-condition={mark?.condition ?? undefined}
      data-tooth-procedure={mark?.procedureStatus ?? undefined}
      data-tooth-surfaces={mark?.surfaces.join("") || undefined}
    >
      <rect className={styles.hit} width={CELL.width} height={CELL.height} data-tooth-hit={tooth} />
      <rect className={styles.frame} x={1.5} y={1.5} width={37} height={59} rx={9} />
      <path
        className={styles.outline}
        d={TOOTH_SHAPES[shapeOf(tooth)]}
        transform={isUpper ? undefined : `rotate(180 ${CELL.width / 2} ${CELL.height / 2})`}
      />
      {status && (
        <path
          className={styles.dot}
          d={status.sign}
          transform={`translate(20 ${isUpper ? 34.5 : 27.5})`}
          data-tooth-dot=""
        />
      )}
      <text className={styles.number} x={20} y={isUpper ? 57 : 12} data-tooth-num="">
        {name}
      </text>
    </g>
  );
}

/**
 * Reads the digits of the tooth itself, not of its name, which may follow another numbering. 14 is
 * a premolar and 16 a molar; quadrants above 4 are primary teeth, which have no premolars, so 54
 * is a molar.
 */
function shapeOf(tooth: string): keyof typeof TOOTH_SHAPES {
  const [quadrant = 0, place = 0] = [...tooth].map(Number);
  if (place <= 2) return "incisor";
  if (place === 3) return "canine";
  return quadrant <= 4 && place <= 5 ? "premolar" : "molar";
}
