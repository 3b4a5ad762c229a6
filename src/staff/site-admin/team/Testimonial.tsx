// One patient's opinion: as visitors read it, or its form in the same place.

import { type MouseEvent, type ReactNode, useRef } from "react";
import type { TeamComment } from "../../../data/records/site.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { Pill } from "../../staff-kit/admin-form/Pill.tsx";
import { FormCloser } from "../../staff-kit/sections/FormCloser.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { StatePill } from "../parts/StatePill.tsx";
import type { ContentList, OpenForm } from "../parts/use-content-list.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./Testimonial.module.css";
import type { CommentDraft } from "./TestimonialsEditor.tsx";

type TestimonialProps = {
  list: ContentList<TeamComment, CommentDraft>;
  comment: TeamComment;
  /**
   * Handed in by the parent, which owns the fields. From there this module takes only a type,
   * which is erased, so the two modules don't import each other at run time.
   */
  fields: (form: OpenForm<CommentDraft>) => ReactNode;
};

/**
 * Draws one list item in two ways, as a closed review or as its form. The draft, the saving and
 * the choice of the open review all belong to `list`; this component only asks it to act.
 */
export function Testimonial({ list, comment, fields }: TestimonialProps) {
  const { isAr, t: words } = useStaff();
  const t = useSiteTexts();
  const { id, authorName, rating, featured, published, archived } = comment;
  const { busy, edited } = list;
  // The list has a single `edited`, so at most one review shows its form. The others get null
  // here.
  const opened = edited?.id === id ? edited : null;
  /** Opens the form, or closes it. */
  const toggle = useRef<HTMLButtonElement>(null);
  // Has to run before the early return below, as hooks must be called in the same order at every
  // render. Opening swaps “Edit” for the closer and removes the focused button. Both carry the
  // `toggle` ref, so the focus can move to whichever of them is there.
  const focus = useLostFocus(toggle);
  // A review can be saved without an author; the dash then also serves as the closer's name.
  const name = authorName || "—";

  // The form has two ways out that differ. The closer goes through `list.toggle`, which tells the
  // user if a change is lost; “Cancel” goes through `cancelEdit`, which drops the draft silently.
  if (opened) {
    return (
      <li className={styles.comment} {...focus}>
        <FormCloser
          ref={toggle}
          name={name}
          onClose={() => list.toggle(comment)}
          data-wt-comment-close={id}
        />
        <form
          className={styles.form}
          noValidate
          onSubmit={(event) => {
            // Otherwise the browser would submit the form itself and load the page anew.
            event.preventDefault();
            void list.save();
          }}
        >
          {fields(opened)}
          <div className={form.buttons}>
            <button type="submit" data-btn="solid" disabled={busy} aria-busy={opened.isSaving}>
              {t.wtCommentSave}
            </button>
            <button type="button" data-btn="back" onClick={list.cancelEdit}>
              {words.cancel}
            </button>
          </div>
        </form>
      </li>
    );
  }

  /** A `disabled` button would lose the focus while its change is saved. The list writes one thing at a time anyway. */
  const quick = (changes: Partial<TeamComment>) => ({
    type: "button" as const,
    "aria-disabled": busy,
    // The second click of a double click is dropped. The first one turns “Publish” into
    // “Unpublish” under the pointer, so the second would send `published: false` and undo it.
    // `aria-disabled` doesn't keep clicks away, so they do get this far while the list is busy.
    onClick: (event: MouseEvent) => isSecondPress(event) || void list.write(comment, changes),
  });
  // An archived review keeps only “Edit” and “Restore”: publishing and featuring are offered again
  // once it is back. A rating of 3 is drawn as three filled stars under the one name "3", and null
  // draws none.
  return (
    <li className={styles.comment} {...focus}>
      <div className={styles.head}>
        <strong {...AUTO_DIR}>{name}</strong>
        {rating !== null && (
          <span className={styles.stars} role="img" aria-label={`${rating}`}>
            {Array.from({ length: rating }, (_, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a star is nothing but its place
              <Icon key={place} name="star" isFilled />
            ))}
          </span>
        )}
        {featured && <Pill tone="live">{t.wtCommentFeatured}</Pill>}
        <StatePill {...comment} />
      </div>
      <p className={styles.text} {...AUTO_DIR}>
        {inLanguage(comment.bodyEn, comment.bodyAr, isAr) || "—"}
      </p>
      <div className={form.buttons}>
        <button
          ref={toggle}
          type="button"
          data-btn="back"
          aria-expanded="false"
          onClick={() => list.toggle(comment)}
          data-wt-comment-edit={id}
        >
          {t.webEdit}
        </button>
        {!archived && (
          <>
            <button {...quick({ published: !published })} data-btn="back">
              {published ? t.wtCommentUnpublish : t.wtCommentPublish}
            </button>
            <button
              {...quick({ featured: !featured })}
              className={styles.feature}
              data-btn="back"
              aria-label={t.wtCommentFeatured}
              aria-pressed={featured}
              title={t.wtCommentFeatured}
            >
              <Icon name="star" isFilled={featured} />
            </button>
          </>
        )}
        <button
          {...quick({ archived: !archived })}
          className={form.apart}
          data-btn={archived ? "back" : "danger"}
        >
          {archived ? t.wtCommentRestore : t.wtCommentArchive}
        </button>
      </div>
    </li>
  );
}
