// One examination of a patient: its findings, or the tooth chart.

import { type ReactNode, useState } from "react";
import { isBlankInstance } from "../../../../data/clinic-data/specialty-changes.ts";
import { type SectionInstance, titleOf } from "../../../../data/tables/section-instances.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import { usePhoneTier } from "../../../../kit/use-phone-tier.ts";
import { EDIT, InlineInput } from "../../../staff-kit/sections/InlineEdit.tsx";
import pill from "../../../staff-kit/sections/pill.module.css";
import { SectionActions } from "../../../staff-kit/sections/SectionActions.tsx";
import { SectionCard, type SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { useChart } from "../chart-context.tsx";
import { ToothChart } from "../teeth/ToothChart.tsx";
import { Finding, type LabelRemoval } from "./Finding.tsx";
import { NewLabelEditor, useLabelDraft } from "./LabelEditor.tsx";
import styles from "./SpecialtySectionCard.module.css";
import { useSectionChanges } from "./use-section-changes.ts";
import { useSectionLabels } from "./use-section-labels.ts";

/**
 * The fold props of SectionFold travel on to SectionCard as they are, while instance and onReveal
 * are used or dropped here and must not end up in that spread.
 */
type SpecialtySectionCardProps = SectionFold & {
  pinned: boolean;
  onTogglePin: () => void;
  instance: SectionInstance;
  /** Opens the card of the duplicate that was made. */
  onReveal: (key: string) => void;
};

/**
 * The choice is made between two components, not inside one, so the hooks for label drafts and
 * section changes run only for a card with findings. An instance whose def.kind is "chart" gets
 * the tooth chart; all other kinds get the list of findings.
 */
export function SpecialtySectionCard(props: SpecialtySectionCardProps) {
  return props.instance.def.kind === "chart" ? <TeethCard {...props} /> : <FindingsCard {...props} />;
}

/**
 * onReveal is taken out by name only to keep it from reaching SectionCard through the spread of
 * fold.
 */
function TeethCard({ instance, onReveal: _onReveal, ...fold }: SpecialtySectionCardProps) {
  const { t, isAr } = useStaff();
  const { baseline, teeth } = useChart().records;
  // Until the teeth have been read, last has no list and the count is 0, which hides the badge.
  // The comparison with 0 in the badge matters, because a bare 0 would be printed by React.
  const problems = teeth.last?.filter(({ status }) => status === "problem").length ?? 0;
  return (
    <SectionCard
      {...fold}
      {...marksOf(instance)}
      title={titleOf(instance, isAr, t.spVisitNo)}
      badge={
        problems > 0 && (
          <span className={styles.badge} data-tooth-red-chip="">
            {problems} · {t.toothProblem}
          </span>
        )
      }
      reads={[baseline, teeth]}
    >
      <ToothChart />
    </SectionCard>
  );
}

function FindingsCard({ instance, onReveal, ...fold }: SpecialtySectionCardProps) {
  const { t, isAr } = useStaff();
  const { records, isWriter } = useChart();
  const { def, instId, manual, visitNo } = instance;
  // An examination without saved texts, or a baseline not read yet, gives an empty object, so the
  // lookups below need no checks of their own.
  const values = records.baseline.last?.specialty?.[instId] ?? {};
  // A field whose label is gone shows only where it says something.
  const fields = def.fields.filter(({ key, custom }) => !custom?.readOnly || values[key]?.trim());
  // Only fields on show are counted, so the visit number kept under _visit adds nothing. With
  // texts in two of eight fields the badge reads "2 / 8"; with none it says how the section came
  // to be here.
  const filled = fields.filter(({ key }) => values[key]).length;
  const changes = useSectionChanges(onReveal);
  // One removal is shared by all findings of the card, so asking about one label withdraws the
  // question about another.
  const removal = useLabelRemoval();
  // The draft is held here because the button in the header opens it and the editor at the foot of
  // the card shows it. Null means that no new label is being typed.
  const newLabel = useLabelDraft(instId, "new");
  const [typedLabel, setTypedLabel] = newLabel;
  const title = titleOf(instance, isAr, t.spVisitNo);
  // On a phone, a folded section has room for one line only.
  const hasRoom = !usePhoneTier().isPhone || fold.open;

  // Pressing the button again keeps a half-typed label, as an empty draft is made only where there
  // is none. The section is unfolded as well, since the editor sits in its body.
  function addField(): void {
    removal.ask(null);
    setTypedLabel(typedLabel ?? { label: "", scope: "patient" });
    if (!fold.open) fold.onToggleSection();
  }

  return (
    <SectionCard
      {...fold}
      {...marksOf(instance)}
      title={title}
      badge={
        (filled > 0 || hasRoom) && (
          <span className={styles.badge} data-filled={filled > 0 || undefined}>
            {filled > 0 ? (
              <bdi dir="ltr">{`${filled} / ${fields.length}`}</bdi>
            ) : manual ? (
              t.spAdded
            ) : (
              t.spForCase
            )}
          </span>
        )
      }
      actions={
        <SectionActions
          section={title}
          pinned={fold.pinned}
          onTogglePin={fold.onTogglePin}
          onAddField={hasRoom && isWriter ? addField : undefined}
          isAddingField={typedLabel !== null}
        >
          {hasRoom && (
            <>
              <Action
                name={t.spDup}
                busy={changes.busy}
                onClick={() => void changes.repeat(def.id)}
                data-sec-dup=""
              >
                <Icon name="duplicate" />
              </Action>
              {manual && isBlankInstance(values) && (
                <Action
                  name={t.spRemove}
                  busy={changes.busy}
                  onClick={() => void changes.remove(instId)}
                  data-sec-remove=""
                >
                  <Icon name="cross" />
                </Action>
              )}
            </>
          )}
        </SectionActions>
      }
      reads={[records.baseline, records.sectionLabels]}
    >
      {visitNo !== null && <VisitNumber instId={instId} typed={values._visit ?? ""} visitNo={visitNo} />}
      <div className={styles.findings}>
        {fields.map((field) => (
          <Finding
            key={field.key}
            instId={instId}
            field={field}
            value={values[field.key] ?? ""}
            removal={isWriter ? removal : undefined}
          />
        ))}
      </div>
      {isWriter && <NewLabelEditor section={def.id} instId={instId} draft={newLabel} />}
    </SectionCard>
  );
}

/**
 * For a repeated section the two marks differ: with instId "ortho::v2", data-sp holds that id and
 * data-sp-base holds "ortho".
 */
const marksOf = ({ instId, def }: SectionInstance) => ({
  "data-role": "sp-card",
  "data-sp": instId,
  "data-sp-base": def.id,
});

/**
 * The template key admits extra attributes only if they begin with data-, so a caller can mark a
 * button but can't override its type or disabled state.
 */
type ActionProps = { name: string; busy: boolean; onClick: () => void; children: ReactNode } & {
  [mark: `data-${string}`]: string;
};

/**
 * The children are just an icon, so the name has to serve as both the accessible label and the
 * tooltip.
 */
const Action = ({ name, busy, onClick, children, ...marks }: ActionProps) => (
  <button
    type="button"
    data-sec-act=""
    aria-label={name}
    title={name}
    disabled={busy}
    onClick={onClick}
    {...marks}
  >
    {children}
  </button>
);

/**
 * Holds the id of the label whose removal is being asked about, or null. Finding receives this
 * object and calls ask first, then remove.
 */
function useLabelRemoval(): LabelRemoval {
  const [asked, ask] = useState<string | null>(null);
  const { busy, save } = useGuardedWrite();
  const { archive } = useSectionLabels();
  return {
    asked,
    ask,
    busy,
    // The question closes only when save reports success; otherwise it stays open for another try.
    remove: (labelId) =>
      void save(() => archive(labelId)).then((isSaved) => {
        // The id is compared again because the answer may come late. If l1 is being removed and
        // somebody has meanwhile asked about l2, the question about l2 stays.
        if (isSaved) ask((now) => (now === labelId ? null : now));
      }),
  };
}

type VisitNumberProps = { instId: string; typed: string; visitNo: number };

/** The number of a later visit is a text of the examination too. */
function VisitNumber({ instId, typed, visitNo }: VisitNumberProps) {
  const { t, lang } = useStaff();
  const { editor } = useChart();
  const key = `sp:${instId}._visit`;
  // A saved text wins over the number of the instance: with typed "5" and visitNo 3 the button
  // says 5. While nothing is saved, a press hands this number to fillIn, so that editing begins
  // with what was on show.
  const shown = typed || String(visitNo);
  const name = `${t.spVisitNo} ${shown}`;
  const isEdited = editor.editing(key);
  // The ref sits on the button, which is gone while the field is open, so the focus can return to
  // it afterwards.
  const opener = useFocusBack(isEdited);
  return (
    <div className={styles.visit} data-sec-visit="">
      {isEdited ? (
        <>
          {t.spVisitNo}
          <InlineInput {...editor.field(key)} label={t.spVisitNo} inputMode="numeric" />
        </>
      ) : (
        <button
          ref={opener}
          type="button"
          className={pill.pill}
          data-tap44=""
          aria-label={EDIT[lang] + name}
          onClick={() => (typed ? editor.startEdit(key) : editor.fillIn(key, shown))}
        >
          {name} <Icon name="pencil" />
        </button>
      )}
    </div>
  );
}
