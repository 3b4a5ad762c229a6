// The dentist's advice as the patient reads it. Its text is edited where it stands, in the language of the reader.

import type { Advice } from "../../../../data/records/chart.ts";
import type { PatientView } from "../../../../data/records/portal.ts";
import type { Id } from "../../../../data/records/session.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { AutoGrowTextarea } from "../../../../kit/AutoGrowTextarea.tsx";
import { Icon } from "../../../../kit/Icon.tsx";
import parts from "../../../staff-kit/sections/card-parts.module.css";
import { SectionAddButton } from "../../../staff-kit/sections/EmptySectionAdd.tsx";
import { changedIn, useEdits } from "../../../staff-kit/sections/use-edits.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { NEW_ADVICE } from "../advice/AdviceForm.tsx";
import styles from "./AdvicePart.module.css";
import { useViewCopy } from "./copy.ts";
import { keyOf } from "./use-view-changes.ts";
import { HiddenTray, ItemList, Outcome, ViewItem, type ViewPart, ViewSection } from "./ViewSection.tsx";

/**
 * An entry as the patient view carries it: whether the patient sees it is `visible` here, and both
 * languages' texts come along.
 */
type AdviceItem = PatientView["sections"]["advice"][number];

/**
 * The two fields of the editor in one language, without the `Ar` suffix. `textsOf` fills them from
 * an entry and `asStored` turns them back into the names under which they are stored.
 */
type Texts = { title: string; body: string };

/**
 * What is half typed belongs to whoever calls the hook. `AdvicePart` gets it as a prop, so
 * unmounting this part doesn't by itself drop the text.
 */
export type AdviceEdits = ReturnType<typeof useAdviceEdits>;

/** What was typed stays when the panel is closed. The other language has texts of its own. */
export const useAdviceEdits = () => useEdits<Texts>(`patient view ${useStaff().lang}`);

type AdvicePartProps = ViewPart & { patientId: Id; edits: AdviceEdits };

/**
 * Splits the advice into what the patient sees and what is hidden, and lets one text at a time be
 * edited. While `edits.open` is set, the editor stands in the row of that entry, or below the
 * hidden ones when the text is new. Saving goes through `edits.save`, and its outcome is kept in
 * `changes` under the key of the entry.
 */
export function AdvicePart({ patientId, edits, ...part }: AdvicePartProps) {
  const { db, isAr } = useStaff();
  const copy = useViewCopy();
  const { view, changes, isEditing } = part;
  const { advice } = view.sections;
  const { open } = edits;
  const seen = advice.filter(({ visible }) => visible);
  const hidden = advice.filter(({ visible }) => !visible);
  // Searched in the whole list, not in `seen`, so an entry that gets hidden during the edit is
  // still found. Nothing is found for the key "new", for a removed entry or when no edit is open.
  const edited = advice.find(({ id }) => id === open?.key);
  /** Also when a colleague has removed meanwhile what is being edited. */
  const isNew = !edited;
  // A refusal is filed and shown under this one key. For an entry that has been removed it becomes
  // the key of "new", which fits the editor that then stands outside the list.
  const keyOfOpen = keyOf("advice", edited?.id ?? "new");

  // Maps the neutral names onto the reader's language: `{ title: "x" }` stays as it is in English
  // and becomes `{ titleAr: "x" }` in Arabic. The other language's fields are not in the result,
  // so a patch leaves them alone.
  const asStored = (texts: Partial<Texts>): Partial<Pick<Advice, "title" | "titleAr" | "body" | "bodyAr">> =>
    Object.fromEntries(Object.entries(texts).map(([name, text]) => [isAr ? `${name}Ar` : name, text]));

  // Patches an existing entry or adds a new one. On failure it returns early: the refusal is shown
  // in the editor, and neither `edits.saved` nor the tick is reached.
  async function save(): Promise<void> {
    if (!open) return;
    const { key, fields, reference } = open;
    // The refusal of an earlier try must not stand beside the new one.
    changes.forgetRefusal(keyOfOpen);
    let newId: Id | undefined;
    // Tries the patch first, unless the text is new. A patch that answers null means that the
    // entry is gone, and then the text is added as new advice instead of being lost.
    const write = async () => {
      // Only what was changed here: a colleague may have changed the rest.
      let saved = isNew ? null : await db.patchAdvice(key, asStored(changedIn(open)));
      if (!saved) {
        // An added entry needs all the typed fields, not just the changed ones, on top of the
        // defaults. It goes through the reference that is kept with the open edit, so that saving
        // again after a lost answer doesn't add the advice twice.
        saved = await reference.save(
          { ...NEW_ADVICE, ...asStored(fields) },
          (sent) => db.addAdvice(patientId, sent),
          db.patchAdvice,
        );
        newId = saved?.id;
      }
      if (saved) changes.showAdvice(saved);
    };
    if (!(await edits.save(write, (error) => changes.refuse(keyOfOpen, error)))) return;
    edits.saved(key, fields, newId);
    // New advice is ticked under the id it has just got, because no row carries the key "new".
    changes.tick(keyOf("advice", newId ?? key));
  }

  const editor = open && (
    <Editor
      texts={open.fields}
      onChange={edits.type}
      busy={edits.busy}
      onSave={() => void save()}
      onCancel={() => {
        changes.forgetRefusal(keyOfOpen);
        edits.cancel(open.key);
      }}
      marks={{ "data-pv-action": isNew ? "create-advice" : "save-advice" }}
    >
      <Outcome changes={changes} name={keyOfOpen} />
    </Editor>
  );

  // Used for both lists, so the editor follows its entry from one to the other. Without
  // `isEditing` the plain text is shown, even when an edit is still open.
  const row = (item: AdviceItem) =>
    isEditing && editor && item.id === open?.key ? (
      <li key={item.id}>{editor}</li>
    ) : (
      <ViewItem
        key={item.id}
        {...part}
        shelf="advice"
        item={item}
        marks={{ [item.visible ? "data-pv-advice" : "data-pv-hidden-advice"]: item.id }}
        actions={
          item.visible && (
            <button
              type="button"
              className={parts.action}
              data-pv-action="edit-advice"
              onClick={() => edits.start(item.id, textsOf(item, isAr))}
            >
              <Icon name="pencil" /> {copy.editText}
            </button>
          )
        }
      >
        <AdviceText item={item} />
      </ViewItem>
    );

  return (
    <ViewSection
      {...part}
      name="advice"
      count={seen.length}
      isEmpty={seen.length === 0}
      list={<ItemList>{seen.map(row)}</ItemList>}
    >
      {isEditing && (
        <>
          <HiddenTray count={hidden.length}>{hidden.map(row)}</HiddenTray>
          {open && isNew && editor}
          {!open && (
            <div className={styles.add} data-pv-action="add-advice">
              <SectionAddButton
                label={`+ ${copy.addAdvice}`}
                onClick={() => edits.start("new", { title: "", body: "" })}
              />
            </div>
          )}
        </>
      )}
    </ViewSection>
  );
}

/** Empty when there is none in this language: nobody should change the other language's text for it. */
const textsOf = ({ title, titleAr, body, bodyAr }: AdviceItem, isAr: boolean): Texts =>
  isAr ? { title: titleAr, body: bodyAr } : { title, body };

/**
 * Title and body are each chosen by language on their own. One that comes out empty leaves no
 * empty heading or paragraph behind.
 */
function AdviceText({ item: { title, titleAr, body, bodyAr } }: { item: AdviceItem }) {
  const { isAr } = useStaff();
  const shownTitle = inLanguage(title, titleAr, isAr);
  const shownBody = inLanguage(body, bodyAr, isAr);
  return (
    <>
      {shownTitle && (
        <h4>
          <bdi>{shownTitle}</bdi>
        </h4>
      )}
      {shownBody && (
        <p className={styles.text}>
          <bdi>{shownBody}</bdi>
        </p>
      )}
    </>
  );
}

type EditorProps = {
  texts: Texts;
  /**
   * Gets just the field that was typed in, such as `{ title: "Cold" }`, and the receiver has to
   * merge it with the other one.
   */
  onChange: (changes: Partial<Texts>) => void;
  busy: boolean;
  onSave: () => void;
  onCancel: () => void;
  /** For the button that saves. */
  marks: Record<`data-${string}`, string>;
  /**
   * Stands between the fields and the buttons; `AdvicePart` puts the outcome of the save there.
   */
  children: React.ReactNode;
};

/**
 * Keeps no state of its own: the texts come from the caller and go back with each keystroke.
 * `busy` disables the whole fieldset, so that neither the fields nor the buttons can be used
 * during a save.
 */
function Editor({ texts, onChange, busy, onSave, onCancel, marks, children }: EditorProps) {
  const copy = useViewCopy();
  return (
    <fieldset className={styles.form} disabled={busy}>
      <input
        data-field=""
        // biome-ignore lint/a11y/noAutofocus: the person has just asked for this form
        autoFocus
        aria-label={copy.newTitle}
        placeholder={copy.newTitle}
        value={texts.title}
        onChange={(event) => onChange({ title: event.target.value })}
      />
      <AutoGrowTextarea
        data-field=""
        minRows={3}
        aria-label={copy.newBody}
        placeholder={copy.newBody}
        value={texts.body}
        onChange={(event) => onChange({ body: event.target.value })}
      />
      {children}
      <div className={styles.buttons}>
        <button type="button" data-btn="solid" aria-busy={busy} onClick={onSave} {...marks}>
          {copy.save}
        </button>
        <button type="button" data-btn="back" onClick={onCancel}>
          {copy.cancel}
        </button>
      </div>
    </fieldset>
  );
}
