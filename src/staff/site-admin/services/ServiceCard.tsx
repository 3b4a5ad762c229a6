// A service: what visitors read of it, and what its editors can do with it. Its form opens in its place.
import { useEffect, useRef } from "react";
import type { SiteService } from "../../../data/records/site.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { fmtQty } from "../../../data/tables/money.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { Pill } from "../../staff-kit/admin-form/Pill.tsx";
import { FormCloser } from "../../staff-kit/sections/FormCloser.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ServiceImagesEditor } from "../galleries/ServiceImagesEditor.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { ServiceActions, type ServiceActionsProps } from "./ServiceActions.tsx";
import styles from "./ServiceCard.module.css";
import { ServiceFields } from "./ServiceFields.tsx";

/**
 * Takes what ServiceActions takes, except the ref of the edit button: the card makes that itself,
 * because its form needs it too.
 */
export function ServiceCard(props: Omit<ServiceActionsProps, "editButton">) {
  const { service, list, hasGallery } = props;
  const { isAr, t: words } = useStaff();
  const t = useSiteTexts();
  const { id } = service;
  // The dash stands in when there is no name to show, so neither the heading nor the closer of the
  // form is blank.
  const name = inLanguage(service.nameEn, service.nameAr, isAr) || "—";
  // The list holds one edited form at most, so at most one card is open. `opened` carries its
  // draft, its `change` and `isSaving`.
  const opened = list.edited?.id === id ? list.edited : null;
  /** Opens the form, or closes it. */
  const toggle = useRef<HTMLButtonElement>(null);
  // Opening or closing the form swaps the whole content of the card, and the button that had the
  // focus goes with it. The focus then lands on `toggle`: the closer while the form is open, the
  // edit button after a save or a cancel.
  const focus = useLostFocus(toggle);
  const isJustMade = list.madeId === id;
  // A new service stands at the end of the list, perhaps far below its form.
  useEffect(() => {
    // Runs when `isJustMade` turns true, not on each render, so it doesn't pull the focus back
    // later.
    if (isJustMade) toggle.current?.focus();
  }, [isJustMade]);

  return (
    <article className={form.card} {...focus} data-ws-service={id}>
      {opened ? (
        <form
          className={styles.form}
          noValidate
          onSubmit={(event) => {
            // Without this the browser would send the form itself and load the page anew. Enter in
            // a field comes this way too, so it passes the same checks as the save button.
            event.preventDefault();
            void list.save();
          }}
        >
          <FormCloser ref={toggle} name={name} onClose={() => list.toggle(service)} data-ws-edit-close={id} />
          <ServiceFields {...opened} mode="edit" question={list.question} />
          <div className={form.buttons}>
            <button type="submit" data-btn="solid" disabled={list.busy} aria-busy={opened.isSaving}>
              {t.wsSave}
            </button>
            <button type="button" data-btn="back" disabled={opened.isSaving} onClick={list.cancelEdit}>
              {words.cancel}
            </button>
          </div>
        </form>
      ) : (
        <>
          <ServiceSummary service={service} name={name} />
          <ServiceActions {...props} editButton={toggle} />
        </>
      )}
      {hasGallery && (
        // What is typed there stays while the form is open.
        <div className={styles.gallery} hidden={opened !== null}>
          <ServiceImagesEditor serviceId={id} onDirtyChange={list.inside.tell} />
        </div>
      )}
    </article>
  );
}

/**
 * The closed state of a card. The tag for hidden services shows only when `siteVisible` is false,
 * and an empty description leaves out its paragraph.
 */
function ServiceSummary({ service, name }: { service: SiteService; name: string }) {
  const { isAr } = useStaff();
  const t = useSiteTexts();
  // Only a `priceIqd` of null reads as "on request". A price of 0 is a real price and shows as 0
  // with its unit, which is why null is tested for and not falsiness.
  const { descEn, descAr, mins, priceIqd, siteVisible } = service;
  const description = inLanguage(descEn, descAr, isAr);
  // Arabic goes through `fmtQty`, so 25000 shows as ٢٥٬٠٠٠. Other languages get the bare number,
  // 25000, without a separator.
  const number = (value: number) => (isAr ? fmtQty(value, true) : String(value));
  return (
    <div className={styles.summary}>
      <h3>
        <span {...AUTO_DIR}>{name}</span>
        {!siteVisible && <Pill tone="archived">{t.wsHidden}</Pill>}
      </h3>
      {description && <p {...AUTO_DIR}>{description}</p>}
      <p className={form.hint}>
        {number(mins)} {t.wsMinsUnit} ·{" "}
        {priceIqd === null ? (
          t.wsPriceUnset
        ) : (
          <strong className={styles.price}>
            {number(priceIqd)} {t.wsPriceUnit}
          </strong>
        )}
      </p>
    </div>
  );
}
