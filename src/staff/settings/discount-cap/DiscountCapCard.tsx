// How much discount staff may give without the owner's approval.

import { type FormEvent, useRef, useState } from "react";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { Field } from "../../../kit/fields/Field.tsx";
import { Icon } from "../../../kit/Icon.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import parts from "../../staff-kit/sections/card-parts.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { NotLoaded } from "../parts/NotLoaded.tsx";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import tags from "../parts/tag.module.css";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./DiscountCapCard.module.css";
import { readPercent, typedPercent } from "./percent.ts";
import { useDiscountCap } from "./use-discount-cap.ts";

/**
 * What is shown follows from `cap.state` and `typed` together: the form needs a ready cap and a
 * text, the saved value a ready cap and null. `typed` isn't cleared when the cap becomes
 * unavailable, so the form returns with its text once a retry succeeds.
 */
export function DiscountCapCard() {
  const { t, isOwnerView, showToast, showFailure } = useStaff();
  const texts = useSettingsTexts();
  const { cap, save: saveCap, retry } = useDiscountCap();
  // Wraps the write from `useDiscountCap`: that one sends the cap and throws on failure, this one
  // gives `busy` and turns the error into words.
  const { busy, save } = useGuardedWrite();
  /** What is typed; null while nobody edits. */
  const [typed, setTyped] = useState<string | null>(null);
  const opener = useFocusBack(typed !== null);
  /** Has the focus when the pressed "Retry" is gone. */
  const content = useRef<HTMLDivElement>(null);
  // Spread on the wrapper around all the states, which stays in place while its content changes.
  // Its `tabIndex` of -1 lets code focus it without adding a tab stop.
  const lostFocus = useLostFocus(content);
  // Must stay below the hooks, which React needs in the same order at each render, also when the
  // owner's view is switched.
  if (!isOwnerView) return null;

  // Means something only in the ready state, and is used just there: as the value shown, as the
  // text the form starts with, and as what `close` compares against.
  const current = String(cap.settings?.discountCapPct);

  // The comparison is between texts, so "10.0" counts as changed against "10". During a save
  // nothing is said, since that save may still succeed.
  function close(): void {
    if (typed !== current && !busy) showToast(t.editDiscarded);
    setTyped(null);
  }

  // `typed` stays the text of the render that was submitted, even after the wait. If 20 is sent
  // and the field says 25 when the answer comes, the form stays open with 25.
  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    const percent = readPercent(typed ?? "");
    // Leaves `typed` alone, so the text can be corrected. An empty field passes as 0.
    if (percent === null) return showFailure(texts.billCapInvalidRange);
    // A 400 means that the server rejected the number, so it gets the same words as the check
    // above. Other failures get the general message.
    const isSaved = await save(
      () => saveCap(percent),
      (error) => (statusOf(error) === 400 ? texts.billCapInvalidRange : texts.billCapSaveFailed),
    );
    // After a failure the form keeps its text for another try.
    if (!isSaved) return;
    // Somebody may have typed something else meanwhile.
    setTyped((now) => (now === typed ? null : now));
    showToast(texts.billCapSaved);
  }

  // Describes the saved cap, so it is hidden while somebody edits. `data-on` is "1" for a cap of
  // the clinic's own and "0" for the default.
  const tag = cap.state === "ready" && typed === null && (
    <span className={tags.tag} data-on={cap.settings.isDefault ? "0" : "1"} data-role="cap-tag">
      {cap.settings.isDefault ? texts.billCapDefaultTag : texts.billCapCustomTag}
    </span>
  );
  return (
    <SettingsBlock
      isCard
      title={texts.billCapTitle}
      tag={tag}
      hint={texts.billCapHint}
      data-role="discount-cap-card"
    >
      <div ref={content} tabIndex={-1} {...lostFocus}>
        {cap.state === "loading" && <p data-role="cap-loading">{texts.billCapLoading}</p>}
        {cap.state === "unavailable" && (
          <NotLoaded text={texts.billCapUnavailable} onRetry={retry} data-role="cap-unavailable" />
        )}
        {cap.state === "denied" && <p data-role="cap-denied">{texts.billCapDenied}</p>}
        {cap.state === "ready" && typed === null && (
          <div className={styles.current}>
            <span>{texts.billCapCurrentLabel}</span>
            <bdi dir="ltr" data-role="cap-value">
              {current}%
            </bdi>
            <button
              ref={opener}
              type="button"
              data-btn="back"
              data-role="cap-edit-open"
              onClick={() => setTyped(current)}
            >
              {texts.billCapEdit}
            </button>
          </div>
        )}
        {cap.state === "ready" && typed !== null && (
          <form
            className={parts.form}
            noValidate
            data-role="cap-edit-form"
            onSubmit={(event) => void submit(event)}
          >
            <Field
              label={`${texts.billCapCurrentLabel} (%)`}
              value={typed}
              onChange={(text) => setTyped(typedPercent(text))}
              dir="ltr"
              inputMode="decimal"
              autoFocus
              data-role="cap-input"
            />
            <div className={parts.buttons}>
              <button type="submit" data-btn="solid" disabled={busy} data-role="cap-save">
                {texts.billCapSave}
              </button>
              <button type="button" data-btn="back" onClick={() => setTyped(null)}>
                {texts.billCapCancel}
              </button>
              <button
                type="button"
                className={styles.close}
                aria-label={`${t.alertClose}: ${texts.billCapTitle}`}
                data-role="cap-edit-close"
                onClick={close}
              >
                {texts.billCapEdit} <Icon name="cross" />
              </button>
            </div>
          </form>
        )}
      </div>
    </SettingsBlock>
  );
}
