// Asks before a text that isn't saved goes, because its form closes or another one opens.
import { createContext, type ReactNode, use, useCallback, useState } from "react";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: {
    title: "Discard unsaved changes?",
    text: "What you typed isn’t saved yet.",
    discard: "Discard changes",
    stay: "Keep editing",
  },
  ar: {
    title: "تجاهل التغييرات غير المحفوظة؟",
    text: "ما كتبته لم يُحفظ بعد.",
    discard: "تجاهل التغييرات",
    stay: "متابعة التعديل",
  },
};

/**
 * The answer comes through `goOn`, not as a return value: code after the call can't count on it
 * having run.
 */
type Ask = (isUnsaved: boolean, goOn: () => void) => void;

/**
 * Without an `UnsavedQuestion` above, nothing is asked and `goOn` runs at once.
 */
const Context = createContext<Ask>((_isUnsaved, goOn) => goOn());

/** `goOn` runs at once when nothing is unsaved, and otherwise once somebody has agreed. */
export const useAskFirst = (): Ask => use(Context);

export function UnsavedQuestion({ children }: { children: ReactNode }) {
  const t = COPY[useStaff().lang];
  // The function is wrapped in an object because React would call a bare function given to
  // `setWaiting` as an updater.
  const [waiting, setWaiting] = useState<{ goOn: () => void } | null>(null);
  // Stays the same function across renders, so opening the question doesn't render all users of
  // the context again. A new question replaces one that still waits.
  const ask = useCallback<Ask>((isUnsaved, goOn) => (isUnsaved ? setWaiting({ goOn }) : goOn()), []);
  // Drops `goOn` without running it, which is all that staying needs.
  const close = () => setWaiting(null);
  return (
    <Context value={ask}>
      {children}
      {waiting && (
        <Layer kind="dialog" onClose={close} data-unsaved-question="">
          <LayerFrame
            title={t.title}
            close={{ "aria-label": t.stay, "data-first-focus": "" }}
            foot={
              <>
                <button
                  type="button"
                  data-btn="danger"
                  onClick={(event) => {
                    // The second click of a double click that opened the question could land here
                    // and discard the text unread.
                    if (isSecondPress(event)) return;
                    close();
                    // `waiting` is still this render's value after `close()`. Closing comes first,
                    // so that a question asked within `goOn` isn't wiped out.
                    waiting.goOn();
                  }}
                  data-unsaved-discard=""
                >
                  {t.discard}
                </button>
                <button type="button" data-btn="solid" onClick={close} data-unsaved-stay="">
                  {t.stay}
                </button>
              </>
            }
          >
            <p>{t.text}</p>
          </LayerFrame>
        </Layer>
      )}
    </Context>
  );
}
