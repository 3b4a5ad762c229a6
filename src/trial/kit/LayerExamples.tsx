// A button for each kind of layer. The dialog can open the others, and asks before it drops what was typed.
import { type ReactNode, useRef, useState } from "react";
import { Layer, type LayerKind } from "../../kit/layers/Layer.tsx";
import styles from "./LayerExamples.module.css";

/**
 * Draws one button for each kind of layer, and each button owns the layer that it opens. The
 * layers share the same small form, whose typed name decides whether closing is immediate or leads
 * to a question. Inside the dialog stand further openers for the other kinds, so layers can be
 * stacked. Each opener has its own state, and those inside the dialog lose theirs when it closes,
 * because they unmount with it.
 */
const COPY = {
  en: {
    dialog: "Dialog",
    drawer: "Drawer",
    popover: "Popover",
    paper: "Paper",
    viewer: "Viewer",
    name: "Name",
    close: "Close",
    ask: "Drop what you have typed?",
    drop: "Drop it",
    stay: "Go on editing",
  },
  ar: {
    dialog: "نافذة",
    drawer: "لوحة جانبية",
    popover: "قائمة منبثقة",
    paper: "ورقة",
    viewer: "عارض الصور",
    name: "الاسم",
    close: "إغلاق",
    ask: "تجاهل ما كتبته؟",
    drop: "تجاهل",
    stay: "متابعة التعديل",
  },
};

/**
 * "dialog" has to stay first: `slice(1)` leaves it out of the buttons inside the dialog, which
 * would otherwise offer itself.
 */
const KINDS: LayerKind[] = ["dialog", "drawer", "popover", "paper", "viewer"];

export function LayerExamples({ isAr }: { isAr: boolean }) {
  return (
    <div className={styles.buttons}>
      {KINDS.map((kind) => (
        <Opener key={kind} kind={kind} isAr={isAr}>
          {kind === "dialog" && (
            <div className={styles.buttons}>
              {KINDS.slice(1).map((inner) => (
                <Opener key={inner} kind={inner} isAr={isAr} />
              ))}
            </div>
          )}
        </Opener>
      ))}
    </div>
  );
}

function Opener({ kind, isAr, children }: { kind: LayerKind; isAr: boolean; children?: ReactNode }) {
  // While "asking", the first layer stays mounted under the question, so "stay" returns to the
  // same form. With a name typed, `onClose` moves from "open" to "asking"; with none it goes
  // straight to "closed".
  const [state, setState] = useState<"closed" | "open" | "asking">("closed");
  const [name, setName] = useState("");
  const button = useRef<HTMLButtonElement>(null);
  const t = COPY[isAr ? "ar" : "en"];
  // The name lives outside the layer and would outlast it, so it is cleared here. The form's own
  // close button comes here too, without asking.
  const drop = () => {
    setName("");
    setState("closed");
  };
  return (
    <>
      <button ref={button} type="button" data-btn="solid" onClick={() => setState("open")}>
        {t[kind]}
      </button>
      {state !== "closed" && (
        <Layer
          kind={kind}
          aria-label={t[kind]}
          anchor={button}
          onClose={() => (name ? setState("asking") : drop())}
          className={styles.panel}
        >
          <h2>{t[kind]}</h2>
          <label>
            {t.name}
            <input
              value={name}
              onChange={(event) => setName(event.target.value)}
              data-first-focus=""
              data-field=""
            />
          </label>
          {children}
          <button type="button" data-btn="back" onClick={drop}>
            {t.close}
          </button>
        </Layer>
      )}
      {state === "asking" && (
        <Layer kind="dialog" aria-label={t.ask} onClose={() => setState("open")} className={styles.panel}>
          <h2>{t.ask}</h2>
          <button type="button" data-btn="danger" onClick={drop}>
            {t.drop}
          </button>
          <button type="button" data-btn="solid" onClick={() => setState("open")} data-first-focus="">
            {t.stay}
          </button>
        </Layer>
      )}
    </>
  );
}
