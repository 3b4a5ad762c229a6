// Dialogs, drawers and popovers. A layer is open while it is mounted and not hidden. Escape or a press beside it
// calls `onClose`: its owner then unmounts it, asks a question first, or leaves it open and says why.
import {
  type AriaAttributes,
  createContext,
  type HTMLAttributes,
  type MouseEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { isSecondPress } from "../second-press.ts";
import { useScrollLock } from "../use-scroll-lock.ts";
import styles from "./Layer.module.css";
import "./levels.css";
import {
  keepFocus,
  newLayer,
  type OpenLayer,
  openLayer,
  pressGround,
  pressKey,
  setModal,
} from "./layer-stack.ts";
import { placePopover } from "./place-popover.ts";

/**
 * A dialog stands in the middle of a desk's screen and at the lower edge of a phone's. All but popovers are modal: the page
 * behind them can't be used. A popover closes when something else is used. A "paper"
 * scrolls as a whole over the dimmed window. A "viewer" shows a picture in the whole window.
 */
export type LayerKind = "dialog" | "drawer" | "popover" | "paper" | "viewer";

type Marks = Pick<HTMLAttributes<HTMLElement>, keyof AriaAttributes | "role" | "id" | "dir" | "lang">;

export type LayerProps = Marks & {
  kind: LayerKind;
  onClose: () => void;
  /** Closed, but still mounted: what is in it stays as it was left. */
  hidden?: boolean;
  /** While something is being saved, the layer can't be closed. */
  busy?: boolean;
  /** The element that a popover belongs to. */
  anchor?: RefObject<HTMLElement | null>;
  /** False where people go on typing in the anchor. Otherwise the element marked `data-first-focus` gets the focus. */
  takesFocus?: boolean;
  /** For the panel. Its rules win over the kit's own. */
  className?: string;
  children: ReactNode;
  [mark: `data-${string}`]: unknown;
};

type AroundFrame = { kind: LayerKind; onClose: () => void; busy: boolean; titleId: string };

/** What a `LayerFrame` needs to know of its layer. The frame's title is also the layer's name. */
export const LayerContext = createContext<AroundFrame>({
  kind: "dialog",
  onClose: () => {},
  busy: false,
  titleId: "",
});

const appRoot = () => document.querySelector<HTMLElement>("[data-app-root]");

export function Layer(props: LayerProps) {
  const [root, setRoot] = useState(appRoot);
  // A layer that is mounted together with the page finds the root only now.
  useLayoutEffect(() => setRoot((found) => found ?? appRoot() ?? document.body), []);
  return root && createPortal(<LayerInRoot {...props} />, root);
}

function LayerInRoot(props: LayerProps) {
  const {
    kind,
    onClose,
    hidden = false,
    busy = false,
    anchor,
    takesFocus = true,
    className,
    children,
    ...marks
  } = props;
  const element = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening has its own opener and place
  const layer = useMemo(() => newLayer(anchor?.current), [hidden]);
  const clickedIn = useRef<OpenLayer | null>(null);
  const isModal = kind !== "popover";
  const ownId = useId();
  const titleId = marks["aria-labelledby"] ?? ownId;
  useScrollLock(isModal && !hidden);

  useLayoutEffect(() => {
    layer.onClose = busy ? null : onClose;
    layer.anchor = anchor?.current ?? null;
    setModal(layer, isModal);
  });
  useLayoutEffect(
    () => (element.current && !hidden ? openLayer(layer, element.current, takesFocus) : undefined),
    [layer, takesFocus, hidden],
  );
  useEffect(() => keepFocus(layer));
  usePlace(element, isModal ? undefined : anchor);

  /** Further clicks of the burst that opened the layer press nothing in it, such as a Save button. */
  const dropOpeningClick = (event: MouseEvent) => {
    if (!isSecondPress(event) || clickedIn.current === layer) clickedIn.current = layer;
    else {
      event.preventDefault();
      event.stopPropagation();
    }
  };

  return (
    <div
      role="dialog"
      aria-modal={isModal || undefined}
      aria-labelledby={marks["aria-label"] ? undefined : titleId}
      tabIndex={-1}
      {...marks}
      ref={element}
      className={styles.layer}
      hidden={hidden}
      data-layer={kind}
      onClickCapture={dropOpeningClick}
      // In React, events go on to whatever rendered the layer, which must not take a press in the layer for its own.
      onClick={(event) => event.stopPropagation()}
      onSubmit={(event) => event.stopPropagation()}
      onMouseDown={(event) => {
        event.stopPropagation();
        pressGround(layer, event.nativeEvent);
      }}
      onKeyDown={(event) => {
        event.stopPropagation();
        pressKey(layer, event.nativeEvent);
      }}
    >
      <div className={[styles.panel, className].join(" ")}>
        <LayerContext value={{ kind, onClose, busy, titleId }}>{children}</LayerContext>
      </div>
    </div>
  );
}

/** Keeps a popover at its anchor and above the on-screen keyboard, whatever scrolls or changes its size. */
function usePlace(element: RefObject<HTMLElement | null>, anchor?: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const popover = element.current;
    if (!popover || !anchor) return;
    const place = () => {
      const at = anchor.current?.getBoundingClientRect();
      if (!at) return;
      popover.style.setProperty("--anchor-width", `${at.width}px`);
      const size = { width: popover.offsetWidth, height: popover.offsetHeight };
      const { offsetTop, height } = window.visualViewport ?? { offsetTop: 0, height: window.innerHeight };
      const view = { width: document.documentElement.clientWidth, height: offsetTop + height };
      const { top, left } = placePopover(at, size, view, getComputedStyle(popover).direction === "rtl");
      Object.assign(popover.style, { top: `${top}px`, left: `${left}px` });
    };
    place();
    const sizes = typeof ResizeObserver === "undefined" ? null : new ResizeObserver(place);
    sizes?.observe(popover);
    window.addEventListener("resize", place);
    window.visualViewport?.addEventListener("resize", place);
    document.addEventListener("scroll", place, true);
    return () => {
      Object.assign(popover.style, { top: "", left: "" });
      sizes?.disconnect();
      window.removeEventListener("resize", place);
      window.visualViewport?.removeEventListener("resize", place);
      document.removeEventListener("scroll", place, true);
    };
  }, [element, anchor]);
}
