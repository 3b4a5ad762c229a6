// A post, a member of the team or a case: one line in the list, which unfolds into its form. Visitors see it once it is
// published.
import { type MouseEvent, type ReactNode, useEffect, useId, useRef } from "react";
import type { Id } from "../../../data/records/session.ts";
import type { Marks } from "../../../kit/marks.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./RecordCard.module.css";
import { StatePill } from "./StatePill.tsx";
import type { ContentList, OpenForm } from "./use-content-list.ts";
import { useSiteTexts } from "./use-site-texts.ts";

export type Published = { id: Id; published: boolean; archived: boolean; sortOrder: number };

type RecordCardProps<Item extends Published, Draft extends object> = Marks & {
  list: ContentList<Item, Draft>;
  item: Item;
  title: string;
  /** Before the title. */
  badge?: ReactNode;
  texts: { save: string; publish: string; unpublish: string; archive: string; restore: string };
  /** What is said when the record was published or unpublished; "Saved" when left out. */
  told?: { published: string; unpublished: string };
  /** Why it can't be published yet. */
  notYet?: string;
  /** Between the title and the fields. */
  above?: ReactNode;
  fields: (form: OpenForm<Draft>) => ReactNode;
  /** Between the fields and the buttons. */
  below?: ReactNode;
  /** What belongs to the record and is saved by itself, under the form. */
  children?: ReactNode;
  toggleMarks?: Marks;
  publishMarks?: Marks;
};

export function RecordCard<Item extends Published, Draft extends object>(
  props: RecordCardProps<Item, Draft>,
) {
  const { list, item, title, badge, texts, told, notYet, above, fields, below, children, ...rest } = props;
  const { toggleMarks, publishMarks, ...marks } = rest;
  const { t: words } = useStaff();
  const t = useSiteTexts();
  const { busy, edited } = list;
  const opened = edited?.id === item.id ? edited : null;
  const { published, archived } = item;
  const bodyId = useId();
  const toggle = useRef<HTMLButtonElement>(null);
  const isJustMade = list.madeId === item.id;
  // A new record stands at the end of the list, perhaps far below its form.
  useEffect(() => {
    if (isJustMade) toggle.current?.focus();
  }, [isJustMade]);

  /** The second click of a double click would take back what the first one did. */
  const write = (event: MouseEvent, changes: Partial<Published>, toast?: string) =>
    isSecondPress(event) || void list.write(item, changes as Partial<Item>, toast);

  /** Together with what is typed: visitors must not get the text that was just corrected. */
  const publish = (event: MouseEvent) =>
    isSecondPress(event) || void list.save({ published: true } as Partial<Item>, told?.published);

  return (
    <article className={form.card} {...marks}>
      <div className={styles.head}>
        {badge}
        <strong {...AUTO_DIR}>{title || "—"}</strong>
        <StatePill {...item} />
        <button
          ref={toggle}
          type="button"
          data-btn="back"
          aria-expanded={opened !== null}
          aria-controls={opened ? bodyId : undefined}
          onClick={(event) => isSecondPress(event) || (opened ? list.collapse() : list.open(item))}
          {...toggleMarks}
        >
          {opened ? words.accCollapse : t.webEdit}
        </button>
      </div>
      {opened && (
        <div id={bodyId} className={styles.body}>
          {above}
          <form
            className={styles.form}
            noValidate
            onSubmit={(event) => {
              event.preventDefault();
              void list.save();
            }}
          >
            {fields(opened)}
            {below}
            {/* `disabled` buttons would lose the focus while their write runs. The list writes one thing at a time anyway. */}
            <div className={form.buttons}>
              <button type="submit" data-btn="solid" aria-disabled={busy} aria-busy={opened.isSaving}>
                {texts.save}
              </button>
              <button
                type="button"
                data-btn="back"
                aria-disabled={busy}
                disabled={archived || (notYet !== undefined && !published)}
                title={notYet}
                onClick={(event) =>
                  published ? write(event, { published: false }, told?.unpublished) : publish(event)
                }
                {...publishMarks}
              >
                {published ? texts.unpublish : texts.publish}
              </button>
              <button
                type="button"
                className={form.apart}
                data-btn={archived ? "back" : "danger"}
                aria-disabled={busy}
                onClick={(event) => write(event, { archived: !archived })}
              >
                {archived ? texts.restore : texts.archive}
              </button>
            </div>
          </form>
          {children && <div className={styles.more}>{children}</div>}
        </div>
      )}
    </article>
  );
}
