// The tools over the image: what a finger or the mouse does, and in which colour and size. A phone shows the pen, and
// the rest after a press on "more".

import { type ReactNode, useRef, useState } from "react";
import { Icon } from "../../../../../kit/Icon.tsx";
import { Layer } from "../../../../../kit/layers/Layer.tsx";
import { usePhoneTier } from "../../../../../kit/use-phone-tier.ts";
import { MARK_COLORS } from "../../../../../shell/images/mark-colors.ts";
import { ViewerButton } from "../../../../../shell/images/ViewerButton.tsx";
import viewer from "../../../../../shell/images/viewer.module.css";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import styles from "./DrawingTools.module.css";
import type { Pen, PenSize, Tool } from "./drawing.ts";
import { TOOL_ICONS } from "./tool-icons.ts";
import toolbar from "./toolbar.module.css";

/**
 * The keys are looked up by value: a tool's name, or "view" for none, finds its word, and a
 * colour's key finds its name. The keys of `sizes` also become the option values, so they have to
 * be sizes that a pen can have.
 */
const COPY = {
  en: {
    view: "View",
    freehand: "Draw",
    arrow: "Arrow",
    ellipse: "Circle",
    text: "Text",
    more: "More tools",
    back: "Back",
    color: "Colour",
    size: "Size",
    colors: { cta: "Accent", danger: "Red", ok: "Green", ink: "Text colour" },
    sizes: { s: "S", m: "M", l: "L" },
  },
  ar: {
    view: "عرض",
    freehand: "رسم",
    arrow: "سهم",
    ellipse: "دائرة",
    text: "نص",
    more: "أدوات أخرى",
    back: "رجوع",
    color: "اللون",
    size: "الحجم",
    colors: { cta: "لون التطبيق", danger: "أحمر", ok: "أخضر", ink: "لون النص" },
    sizes: { s: "صغير", m: "وسط", l: "كبير" },
  },
};

/**
 * The choice is held by the parent. The tools below only show it and report a new one, and `onPen`
 * is given a whole pen, not just the part that changed.
 */
type Choice = {
  /** Null to look at the picture and move it. */
  tool: Tool | null;
  onTool: (tool: Tool | null) => void;
  pen: Pen;
  onPen: (pen: Pen) => void;
};

/** `zoomButtons` are among the tools that a phone shows after a press on "more". */
type DrawingToolsProps = Choice & { zoomButtons: ReactNode };

/**
 * On larger screens all tools stand in a row and `zoomButtons` isn't drawn here. The phone layout
 * takes it into its panel.
 */
export function DrawingTools({ zoomButtons, ...choice }: DrawingToolsProps) {
  const { isPhone } = usePhoneTier();
  if (isPhone) return <PhoneTools {...choice} zoomButtons={zoomButtons} />;
  return (
    <>
      <span className={styles.group}>
        <ToolButton {...choice} name={null} />
        <ToolButton {...choice} name="freehand" />
        <ToolButton {...choice} name="arrow" />
        <ToolButton {...choice} name="ellipse" />
        <ToolButton {...choice} name="text" />
      </span>
      <ColorChoice {...choice} />
      <SizeChoice {...choice} />
    </>
  );
}

/**
 * Keeps the pen within one press and puts the rest into a popover. Whether that is open is the
 * only state held here.
 */
function PhoneTools({ zoomButtons, ...choice }: DrawingToolsProps) {
  const { lang } = useStaff();
  const copy = COPY[lang];
  const [isOpen, setOpen] = useState(false);
  // The popover is anchored to this button.
  const button = useRef<HTMLButtonElement>(null);
  const close = () => setOpen(false);
  // Picking a tool also closes the panel, so that the picture is free for drawing. Colour and size
  // report directly to the parent and leave it open, so both can be set in one visit.
  const pick = (tool: Tool | null) => {
    choice.onTool(tool);
    close();
  };
  // A tool that has no button of its own shows here.
  const other = choice.tool === "freehand" ? null : choice.tool;
  // With the arrow chosen, the "more" button carries the arrow's icon and counts as pressed. With
  // the pen or no tool it shows the plain "more" icon. Inside the panel `onTool={pick}` has to
  // follow the spread, or the parent's own handler would win and the panel would stay open.
  return (
    <>
      <ToolButton {...choice} name="freehand" />
      <ViewerButton
        ref={button}
        label={copy.more}
        data-lb-more=""
        aria-expanded={isOpen}
        aria-pressed={other !== null}
        onClick={() => setOpen(!isOpen)}
      >
        <Icon name={other ? TOOL_ICONS[other] : "more"} size={20} />
      </ViewerButton>
      {isOpen && (
        <Layer
          kind="popover"
          anchor={button}
          onClose={close}
          className={styles.more}
          aria-label={copy.more}
          data-lb-more-panel=""
        >
          {zoomButtons}
          <ToolButton {...choice} onTool={pick} name={null} />
          <ToolButton {...choice} onTool={pick} name="arrow" />
          <ToolButton {...choice} onTool={pick} name="ellipse" />
          <ToolButton {...choice} onTool={pick} name="text" />
          <h3>{copy.color}</h3>
          <ColorChoice {...choice} />
          <h3>{copy.size}</h3>
          <SizeChoice {...choice} />
          <button type="button" className={viewer.tool} data-lb-more-close="" data-btn="back" onClick={close}>
            {copy.back}
          </button>
        </Layer>
      )}
    </>
  );
}

/** A second press on a tool puts it away. */
function ToolButton({ tool, onTool, name }: Choice & { name: Tool | null }) {
  const { lang } = useStaff();
  // Null stands for viewing, so that button counts as chosen when no tool is. If the arrow is
  // chosen, pressing it again reports null, while pressing the ellipse reports "ellipse". Pressing
  // the view button gives null either way.
  const isChosen = tool === name;
  const word = COPY[lang][name ?? "view"];
  const mark = name ? { "data-lb-tool": name } : { "data-lb-pan": "" };
  return (
    <button
      type="button"
      className={viewer.tool}
      {...mark}
      title={word}
      aria-pressed={isChosen}
      onClick={() => onTool(isChosen ? null : name)}
    >
      <Icon name={name ? TOOL_ICONS[name] : "view"} size={20} />
      <span className={toolbar.word}>{word}</span>
    </button>
  );
}

/**
 * Offers the colours in the order of `MARK_COLORS`. Spreading the pen keeps its size when the
 * colour changes. The cast is needed because Object.keys returns plain strings.
 */
function ColorChoice({ pen, onPen }: Choice) {
  const { lang } = useStaff();
  const { color: label, colors } = COPY[lang];
  return (
    <fieldset className={styles.colors} aria-label={label}>
      {(Object.keys(MARK_COLORS) as Pen["color"][]).map((color) => (
        <button
          key={color}
          type="button"
          className={styles.color}
          data-lb-color={color}
          aria-label={colors[color]}
          title={colors[color]}
          aria-pressed={pen.color === color}
          onClick={() => onPen({ ...pen, color })}
        >
          <span className="colour-sample" style={{ background: MARK_COLORS[color] }} />
        </button>
      ))}
    </fieldset>
  );
}

/**
 * Spreading the pen keeps its colour: { color: "ok", size: "m" } becomes { color: "ok", size: "l"
 * } when "l" is picked. The select yields a plain string, and the cast relies on the options being
 * made from the keys of `sizes`.
 */
function SizeChoice({ pen, onPen }: Choice) {
  const { lang } = useStaff();
  const { size: label, sizes } = COPY[lang];
  return (
    <select
      className={styles.size}
      data-field=""
      data-lb-stroke=""
      aria-label={label}
      title={label}
      value={pen.size}
      onChange={({ target }) => onPen({ ...pen, size: target.value as PenSize })}
    >
      {Object.entries(sizes).map(([size, name]) => (
        <option key={size} value={size}>
          {name}
        </option>
      ))}
    </select>
  );
}
