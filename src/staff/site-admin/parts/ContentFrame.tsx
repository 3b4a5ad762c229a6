// What the lists of the public site's content have in common: the form for a new record, and the line that stands in place
// of an empty list.
import type { ReactNode } from "react";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ContentFrame.module.css";
import { ContentState } from "./ContentState.tsx";
import type { ContentList, Listed, OpenForm } from "./use-content-list.ts";

type ContentFrameProps<Item extends Listed, Draft extends object> = {
  list: ContentList<Item, Draft>;
  texts: {
    lede: string;
    /** On the button that opens the form for a new record, and above that form. */
    add: string;
    create: string;
    empty: string;
  };
  fields: (form: OpenForm<Draft>) => ReactNode;
  /** Then `texts.empty` shows, also when archived records stand below it. */
  isEmpty: boolean;
  /** It stands in a record's card. `lede` is its title then. */
  isInside?: boolean;
  /** The records. */
  children: ReactNode;
};

export function ContentFrame<Item extends Listed, Draft extends object>(
  props: ContentFrameProps<Item, Draft>,
) {
  const { list, texts, fields, isEmpty, isInside, children } = props;
  const { t } = useStaff();
  const { added, busy } = list;
  // The button and the form replace each other.
  const addButton = useFocusBack(added !== null);
  const addForm = useFocusBack<HTMLFormElement>(added === null);
  return (
    <ContentState read={list.read} inCard={isInside ? { spinner: 22, height: 64 } : undefined}>
      <div className={isInside ? styles.inside : styles.list}>
        <header className={isInside ? styles.head : styles.bareHead}>
          {isInside ? <h4>{texts.lede}</h4> : <p className={form.hint}>{texts.lede}</p>}
          {!added && (
            <button ref={addButton} type="button" data-btn="solid" onClick={list.add} data-content-add="">
              <span aria-hidden="true">+</span> {texts.add}
            </button>
          )}
        </header>
        {added && (
          <form
            ref={addForm}
            tabIndex={-1}
            className={form.card}
            noValidate
            aria-label={texts.add}
            onSubmit={(event) => {
              event.preventDefault();
              void list.create();
            }}
            data-content-new=""
          >
            {!isInside && <h3>{texts.add}</h3>}
            {fields(added)}
            <div className={form.buttons}>
              <button type="submit" data-btn="solid" disabled={busy} aria-busy={added.isSaving}>
                {texts.create}
              </button>
              <button type="button" data-btn="back" disabled={added.isSaving} onClick={list.cancelAdd}>
                {t.cancel}
              </button>
            </div>
          </form>
        )}
        {isEmpty && !added && <p className={`${form.card} ${form.hint}`}>{texts.empty}</p>}
        {children}
      </div>
    </ContentState>
  );
}
