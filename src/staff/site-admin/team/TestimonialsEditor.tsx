// What patients say about a member of the team. It stands in the member's card.
import { patchSiteTeamComment, sitePath } from "../../../data/api/site-content.ts";
import type { Id } from "../../../data/records/session.ts";
import type { TeamComment } from "../../../data/records/site.ts";
import { COMMENT_TEXTS } from "../../../data/tables/site-limits.ts";
import { Field } from "../../../kit/fields/Field.tsx";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { ContentFrame } from "../parts/ContentFrame.tsx";
import { TextPair } from "../parts/TextPair.tsx";
import { trimmed } from "../parts/trimmed.ts";
import type { OnDirtyChange } from "../parts/unsaved.ts";
import { type ContentKind, type OpenForm, useContentList } from "../parts/use-content-list.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { StarRatingInput } from "./StarRatingInput.tsx";
import { Testimonial } from "./Testimonial.tsx";
import styles from "./TestimonialsEditor.module.css";

/**
 * Only what the form edits. `published` and `archived` stay out, as they are changed by buttons of
 * their own.
 */
export type CommentDraft = Pick<TeamComment, "authorName" | "bodyEn" | "bodyAr" | "rating" | "featured">;

/**
 * Binds the list to one member: reading and adding go through the path, changing through `patch`.
 * As `addsBeside` is set, the form for a new review can stand next to an open one.
 */
const commentsOf = (teamId: Id): ContentKind<TeamComment, CommentDraft> => ({
  entity: "comment",
  path: sitePath("team", teamId, "comments"),
  patch: (id, changes) => patchSiteTeamComment(teamId, id, changes),
  empty: { authorName: "", bodyEn: "", bodyAr: "", rating: null, featured: false },
  // Picks the fields by name, because the draft goes through `trimmed` straight into the payload
  // and a whole record would take its other fields along.
  draftOf: ({ authorName, bodyEn, bodyAr, rating, featured }) => ({
    ...{ authorName, bodyEn, bodyAr, rating, featured },
  }),
  fieldsOf: trimmed,
  // A new review needs text in one language; an author or a rating alone won't do. One that exists
  // may be saved even with both texts emptied.
  isFilled: ({ bodyEn, bodyAr }, isNew) => !isNew || (bodyEn + bodyAr).trim() !== "",
  addsBeside: true,
});

type TestimonialsEditorProps = { teamId: Id; onDirtyChange?: OnDirtyChange };

/**
 * Keeps a list of its own, apart from that of the members, and tells its owner about unsaved
 * changes through `onDirtyChange`. Both forms get the same fields and differ only in their
 * `prefix`.
 */
export function TestimonialsEditor({ teamId, onDirtyChange }: TestimonialsEditorProps) {
  const t = useSiteTexts();
  const list = useContentList(commentsOf(teamId), onDirtyChange);
  return (
    <ContentFrame
      list={list}
      texts={{ lede: t.wtComments, add: t.wtCommentAdd, create: t.wtCommentAdd, empty: t.wtNoComments }}
      fields={(added) => <CommentFields {...added} prefix="add" />}
      isEmpty={list.items.length === 0}
      isInside
    >
      <ul className={styles.comments}>
        {list.items.map((comment) => (
          <Testimonial
            key={comment.id}
            list={list}
            comment={comment}
            fields={(edited) => <CommentFields {...edited} prefix="edit" />}
          />
        ))}
      </ul>
    </ContentFrame>
  );
}

/**
 * Both forms can be on the page at once; the prefix keeps their marks apart, as in `add-bodyEn`
 * and `edit-bodyEn`.
 */
type CommentFieldsProps = OpenForm<CommentDraft> & { prefix: "add" | "edit" };

/**
 * Locks the form in two ways while it is saved. Texts become `readOnly`, which keeps them
 * focusable; stars and checkbox go through `choose`, which drops the change. Both are drawn from
 * `draft`, so a dropped change leaves them as they were.
 */
function CommentFields({ draft, change, isSaving, prefix }: CommentFieldsProps) {
  const t = useSiteTexts();
  /** For controls that have no `readOnly`. */
  const choose = (changes: Partial<CommentDraft>) => isSaving || change(changes);
  // The visible caption of the rating is hidden from screen readers, because the group of stars
  // already carries the same words as its label.
  return (
    <>
      <Field
        label={t.wtCommentAuthor}
        value={draft.authorName}
        onChange={(authorName) => change({ authorName })}
        maxLength={COMMENT_TEXTS.authorName}
        placeholder={t.wtCommentAuthorPh}
        readOnly={isSaving}
        data-wt-field={`${prefix}-authorName`}
      />
      <div className={form.captionGrid}>
        <TextPair
          {...{ draft, change, isSaving, limits: COMMENT_TEXTS }}
          label={t.wtCommentBody}
          name="body"
          placeholder={t.wtCommentBodyPh}
          rows={2}
          marksOf={(field) => ({ "data-wt-field": `${prefix}-${field}` })}
        />
      </div>
      <div className={styles.choices}>
        <div className={styles.rating}>
          <span aria-hidden="true">{t.wtCommentRating}</span>
          <StarRatingInput value={draft.rating} onChange={(rating) => choose({ rating })} />
        </div>
        <label className={styles.featured}>
          <input
            type="checkbox"
            checked={draft.featured}
            aria-disabled={isSaving}
            onChange={({ target }) => choose({ featured: target.checked })}
          />
          {t.wtCommentFeatured}
        </label>
      </div>
    </>
  );
}
