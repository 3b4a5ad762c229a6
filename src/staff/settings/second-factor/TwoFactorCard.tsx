// The owner's second factor: after their password, the sign-in asks for a code of the authenticator app on their phone.

import { type ReactNode, useRef } from "react";
import { isVisit } from "../../../data/requests/clinic-of-page.ts";
import { copyText } from "../../../kit/copy-text.ts";
import { Field } from "../../../kit/fields/Field.tsx";
import { intoView } from "../../../kit/into-view.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { CODE_INPUT, isWholeCode } from "../../../shell/auth/one-time-code.ts";
import parts from "../../staff-kit/sections/card-parts.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import { NotLoaded } from "../parts/NotLoaded.tsx";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import tags from "../parts/tag.module.css";
import { SECOND_FACTOR_TEXTS } from "./second-factor-texts.ts";
import styles from "./TwoFactorCard.module.css";
import { useSecondFactor } from "./use-second-factor.ts";

export function TwoFactorCard() {
  const { isOwnerView, session } = useStaff();
  // The gate stands in a component of its own, so the hooks of SecondFactor, and with them the
  // read of the owner's factors, run only in the owner's view and not during a visit.
  return isOwnerView && !isVisit(session) ? <SecondFactor /> : null;
}

/**
 * Draws what useSecondFactor holds. Its step is null at rest, "disabling" while a code is asked to
 * turn the factor off, or the enrolment that waits for its first code. Requests and changes of
 * step are left to the hook.
 */
function SecondFactor() {
  const { lang, showToast, showFailure } = useStaff();
  const texts = SECOND_FACTOR_TEXTS[lang];
  const factor = useSecondFactor();
  const { isOn, step, busy } = factor;
  /** Has the focus when the pressed button is gone. */
  const title = useRef<HTMLSpanElement>(null);

  // The key stays on the screen whether or not the copy works, so after a failure it can still be
  // typed by hand.
  async function copyKey(secret: string) {
    if (await copyText(secret)) showToast(texts.copied);
    else showFailure(texts.copyFailed);
  }

  // An open step goes before the result of the read, so a form isn't replaced when the factors are
  // loading or couldn't be read.
  function content(): ReactNode {
    // This must be asked before the plain test of step below. "disabling" is a truthy string too,
    // and would be drawn there as an enrolment without picture or secret.
    if (step === "disabling") {
      return (
        <CodeForm
          factor={factor}
          label={texts.code}
          autoFocus
          role="two-factor-disable-code"
          onSubmit={factor.disable}
          submit={{ text: texts.disableConfirm, look: "danger" }}
          onCancel={factor.keepOn}
        >
          <p>{texts.disableAsk}</p>
        </CodeForm>
      );
    }
    // Here step can only be an enrolment. The same object goes to confirm and cancelEnrolment, so
    // both act on the id whose key is on the screen. The picture is percent-encoded because a bare
    // # in the SVG would end the data address early.
    if (step) {
      return (
        <CodeForm
          factor={factor}
          label={texts.step3}
          role="two-factor-code"
          onSubmit={() => factor.confirm(step)}
          submit={{ text: texts.confirm, look: "solid" }}
          onCancel={() => factor.cancelEnrolment(step)}
        >
          <p>{texts.step1}</p>
          {/* As an image, the service's drawing can do nothing in this page. */}
          <img
            className={styles.picture}
            src={`data:image/svg+xml,${encodeURIComponent(step.picture)}`}
            alt="QR"
            data-role="two-factor-qr"
          />
          <p>{texts.step2}</p>
          <div className={styles.key}>
            <code dir="ltr" data-role="two-factor-secret">
              {step.secret}
            </code>
            <button type="button" data-btn="back" onClick={() => copyKey(step.secret)}>
              {texts.copy}
            </button>
          </div>
        </CodeForm>
      );
    }
    if (isOn.isLoading) return <p>{texts.loading}</p>;
    // Undefined means that no answer is there, false that the factor is off. A test for any falsy
    // value would offer to turn on a factor that may be on already.
    if (isOn.value === undefined) return <NotLoaded text={texts.unavailable} onRetry={factor.readAnew} />;
    // The two buttons differ in what a press does: askToDisable only opens the code form, while
    // enable sends requests at once and is therefore blocked while busy.
    return isOn.value ? (
      <>
        <p>{texts.onNote}</p>
        <button
          type="button"
          data-btn="danger"
          className={styles.button}
          onClick={factor.askToDisable}
          data-role="two-factor-disable"
        >
          {texts.disable}
        </button>
      </>
    ) : (
      <button
        type="button"
        data-btn="solid"
        className={styles.button}
        disabled={busy}
        onClick={factor.enable}
        data-role="two-factor-enable"
      >
        {texts.enable}
      </button>
    );
  }

  // The tag is shown only when there is a state to tell. With no step and a value of false it says
  // off. During an enrolment, or with an undefined value and no step, it is left out. The form for
  // turning off is reached from the on state, so the tag stays there.
  const isKnown = step === "disabling" || (!step && isOn.value !== undefined);
  return (
    <SettingsBlock
      isCard
      title={
        <span ref={title} tabIndex={-1}>
          {texts.title}
        </span>
      }
      hint={texts.hint}
      tag={
        isKnown && (
          <span className={tags.tag} data-role="two-factor-status" data-on={isOn.value ? "1" : "0"}>
            {isOn.value ? texts.statusOn : texts.statusOff}
          </span>
        )
      }
      data-role="two-factor-card"
    >
      <div className={styles.content} {...useLostFocus(title)}>
        {content()}
      </div>
    </SettingsBlock>
  );
}

type CodeFormProps = {
  /**
   * The caller's own result of the hook. Calling the hook again in the form would make a second,
   * separate code and step.
   */
  factor: ReturnType<typeof useSecondFactor>;
  label: string;
  autoFocus?: boolean;
  /** By which the field is found. */
  role: string;
  /**
   * Called only with a whole code in the field. It takes no argument, since the hook reads the
   * code from its own state.
   */
  onSubmit: () => void;
  submit: { text: string; look: "solid" | "danger" };
  onCancel: () => void;
  /** Above the field. */
  children: ReactNode;
};

/**
 * The form shared by turning on and turning off. The field and the busy flag come from the hook,
 * and the caller supplies the words and what submitting and cancelling do.
 */
function CodeForm(props: CodeFormProps) {
  const { factor, label, autoFocus, role, onSubmit, submit, onCancel, children } = props;
  const { t } = useStaff();
  const { busy, code } = factor;
  return (
    <form
      ref={intoView}
      className={styles.content}
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew, which would
        // lose the enrolment and its key.
        event.preventDefault();
        // The same condition as on the submit button, so the handler holds the rule even if a
        // submit comes by another way.
        if (isWholeCode(code.value)) onSubmit();
      }}
    >
      {children}
      <div className={styles.code}>
        <Field {...code} {...CODE_INPUT} label={label} autoFocus={autoFocus} dir="ltr" data-role={role} />
      </div>
      <div className={parts.buttons}>
        <button type="submit" data-btn={submit.look} disabled={busy || !isWholeCode(code.value)}>
          {submit.text}
        </button>
        <button type="button" data-btn="back" disabled={busy} onClick={onCancel}>
          {t.cancel}
        </button>
      </div>
    </form>
  );
}
