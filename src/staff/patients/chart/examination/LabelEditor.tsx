// Names a field that is added to an examination, and says whose charts have it.

import { isSame } from "../../../../data/is-same.ts";
import { LABEL_SCOPES, LONGEST_LABEL } from "../../../../data/records/patients.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { openedIntoView } from "../../../../kit/into-view.ts";
import { onEnterOrEscape } from "../../../staff-kit/sections/InlineEdit.tsx";
import { useDraft, useDraftReference } from "../../../workspace/drafts.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import styles from "./Finding.module.css";
import { type LabelText, useSectionLabels } from "./use-section-labels.ts";

/** What is typed into one label; null while its editor is closed. Each label keeps its own. */
export const useLabelDraft = (instId: string, labelId: string) =>
  useDraft<LabelText | null>(`label ${instId} ${labelId}`, null);

type LabelDraft = ReturnType<typeof useLabelDraft>;

type NewLabelProps = { section: string; instId: string; draft: LabelDraft };

/** Render it also while it is closed: that ends the form's reference, and the next label is another one. */
export function NewLabelEditor({ section, instId, draft }: NewLabelProps) {
  const { t } = useStaff();
  const reference = useDraftReference(`new label ${instId}`, draft[0] === null);
  const { add } = useSectionLabels();
  return <Editor draft={draft} title={t.spAddField} onSave={(text) => add(section, text, reference)} />;
}

export function LabelEditor({ labelId, draft }: { labelId: string; draft: LabelDraft }) {
  const { rename } = useSectionLabels();
  return <Editor draft={draft} onSave={(text) => rename(labelId, text)} />;
}

type EditorProps = {
  draft: LabelDraft;
  /** For a new field. */
  title?: string;
  onSave: (text: LabelText) => Promise<void>;
};

function Editor({ draft: [draft, setDraft], title, onSave }: EditorProps) {
  const { t } = useStaff();
  const { busy, save } = useGuardedWrite();
  if (!draft) return null;
  const label = draft.label.trim();
  const isReady = label !== "" && !busy;

  async function saveLabel(): Promise<void> {
    if (!isReady || !draft) return;
    if (await save(() => onSave({ ...draft, label }))) setDraft((now) => (isSame(now, draft) ? null : now));
  }

  const scopes = { patient: t.spScopePatient, global: t.spScopeGlobal } as const;
  return (
    <fieldset
      ref={openedIntoView}
      className={styles.labelEditor}
      aria-label={title ?? t.spFieldEdit}
      data-sp-label-editor=""
      data-sp-label-new={title && ""}
    >
      {title && <strong aria-hidden="true">{title}</strong>}
      <input
        dir="auto"
        data-field=""
        // biome-ignore lint/a11y/noAutofocus: the person has just asked for it
        autoFocus
        maxLength={LONGEST_LABEL}
        placeholder={t.spFieldLabel}
        aria-label={t.spFieldLabel}
        // Typed on while it is being saved, a new field would be made twice.
        readOnly={busy}
        value={draft.label}
        onChange={(event) => setDraft({ ...draft, label: event.target.value })}
        onKeyDown={onEnterOrEscape(
          () => void saveLabel(),
          () => setDraft(null),
        )}
      />
      <div className={styles.scopes}>
        {LABEL_SCOPES.map((scope) => (
          <button
            key={scope}
            type="button"
            data-sp-scope={scope}
            aria-pressed={draft.scope === scope}
            disabled={busy}
            onClick={() => setDraft({ ...draft, scope })}
          >
            {scopes[scope]}
          </button>
        ))}
      </div>
      <div className={styles.buttons}>
        <button
          type="button"
          data-btn="solid"
          data-sp-label-save=""
          aria-busy={busy}
          disabled={!isReady}
          onClick={() => void saveLabel()}
        >
          <Icon name="tick" /> {t.save}
        </button>
        <button type="button" data-btn="back" onClick={() => setDraft(null)}>
          {t.cancel}
        </button>
      </div>
    </fieldset>
  );
}
