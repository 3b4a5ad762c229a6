// A rating of 1 to 5 stars, or none.
import { RATINGS, type TeamComment } from "../../../data/records/site.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./StarRatingInput.module.css";

/**
 * Follows the record's type, in which null means that no rating was given.
 */
type Rating = TeamComment["rating"];
type StarRatingInputProps = { value: Rating; onChange: (value: Rating) => void };

/**
 * Keeps no state of its own: a press only reports through `onChange`, and the stars change when
 * the parent passes a new `value`. A parent that ignores the call thereby locks the rating.
 */
export function StarRatingInput({ value, onChange }: StarRatingInputProps) {
  const t = useSiteTexts();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div className={styles.rating} role="group" aria-label={t.wtCommentRating}>
      <button type="button" data-btn="back" aria-pressed={value === null} onClick={() => onChange(null)}>
        {t.wtRatingNone}
      </button>
      <span className={styles.stars}>
        {RATINGS.map((star) => {
          // Stars are lit up to the value, but only the one equal to it counts as pressed: 3
          // lights 1, 2 and 3 and presses 3. Null lights none.
          const isLit = value !== null && star <= value;
          return (
            <button
              key={star}
              type="button"
              className={styles.star}
              aria-label={`${star}`}
              aria-pressed={star === value}
              data-lit={isLit}
              onClick={() => onChange(star)}
            >
              <Icon name="star" isFilled={isLit} />
            </button>
          );
        })}
      </span>
    </div>
  );
}
