// The table of what the kit page shows: one row for each piece, with an example of it in use.
import { type ComponentType, useState } from "react";
import { AutoGrowTextarea } from "../../kit/AutoGrowTextarea.tsx";
import { ShowMore } from "../../kit/capped-list/ShowMore.tsx";
import { useCappedList } from "../../kit/capped-list/use-capped-list.ts";
import { LangToggle } from "../../kit/LangToggle.tsx";
import { Layer } from "../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../kit/layers/LayerFrame.tsx";
import { PasswordVisibilityToggle, passwordToggleLabels } from "../../kit/PasswordVisibilityToggle.tsx";
import { SkeletonCard, SkeletonLines, SkeletonRow, SkeletonScreen } from "../../kit/skeletons/Skeletons.tsx";
import {
  STAFF_ROW_CLASS,
  StaffRowStyle,
  staffChipStyle,
  staffHeadBand,
  staffHeadCell,
  staffRowBox,
} from "../../kit/staff-row/staff-row.tsx";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { StaffDatePicker } from "../../staff/staff-kit/date-picker/StaffDatePicker.tsx";
import { NoteComposer } from "../../staff/staff-kit/note-composer/NoteComposer.tsx";
import { GlyphButton } from "../../staff/workspace/glyphs/GlyphButton.tsx";
import { glyphField } from "../../staff/workspace/glyphs/glyph-field.ts";
import { ListReadState } from "../../staff/workspace/reads/ListReadState.tsx";
import { useStaff } from "../../staff/workspace/staff-context.tsx";
import { Conversations } from "./Conversations.tsx";
import { LayerExamples } from "./LayerExamples.tsx";
import { SlotGrids } from "./SlotGrids.tsx";

/**
 * Maps the name of each piece to a small component that shows it working. The kit page lists the
 * names, and the frame draws the component that was asked for, passing only `isAr`. Most examples
 * keep their own state, so they can be tried without a screen around them. Those that call
 * `useStaff` rely on the context that the frame provides, and would not work outside it. Labels
 * come from the table here, except a few that the staff dictionary or the kit already has.
 */
const COPY = {
  en: {
    dialog: "Dialog",
    drawer: "Drawer",
    done: "Done",
    close: "Close",
    betweenTwoDays: "Between two days",
    note: "Note",
    complaint: "Pain on chewing for a week",
    save: "Save",
    saved: "Saved",
    saveOffline: "Save offline",
    notSaved: "Not saved. Check the connection, then try again.",
    noBookings: "No bookings today.",
    numbered: (number: number) => `Patient ${number}`,
    patient: "Patient",
    names: ["Zahraa Kadhim", "Ali Hassan"],
    confirmed: "Confirmed",
  },
  ar: {
    dialog: "نافذة",
    drawer: "لوحة جانبية",
    done: "تم",
    close: "إغلاق",
    betweenTwoDays: "بين يومين",
    note: "ملاحظة",
    complaint: "ألم عند المضغ منذ أسبوع",
    save: "حفظ",
    saved: "تم الحفظ",
    saveOffline: "حفظ دون اتصال",
    notSaved: "تعذّر الحفظ. تحقّق من الاتصال ثم أعد المحاولة.",
    noBookings: "لا توجد مواعيد اليوم.",
    numbered: (number: number) => `المريض ${number}`,
    patient: "المريض",
    names: ["زهراء كاظم", "علي حسن"],
    confirmed: "مؤكد",
  },
};
const copyIn = (isAr: boolean) => COPY[isAr ? "ar" : "en"];

type Example = ComponentType<{ isAr: boolean }>;

/**
 * The key is the label in the navigation and also the value in the address, where "Date picker"
 * becomes `piece=Date+picker`. The first row is what the page shows when the address names no
 * known piece. The browser test goes through all rows, so each must put at least one element on
 * the page and log no error. The examples below are function declarations because those are
 * hoisted; a `const` component further down could not be used here yet.
 */
export const PIECES: Record<string, Example> = {
  Layers: LayerExamples,
  "Layers with a title": TitledLayers,
  "Date picker": DatePickers,
  "Slot grid": SlotGrids,
  "Text area with symbols": ClinicalText,
  Conversation: Conversations,
  "Note about a patient": () => <NoteComposer showPicker />,
  Toast: Toasts,
  "Password eye": PasswordEye,
  "Language switch": LanguageSwitch,
  "List states": ListStates,
  "Capped list": CappedList,
  "List rows": ListRows,
  Skeletons,
};

function TitledLayers({ isAr }: { isAr: boolean }) {
  // Holds which of the two layers is open, and so also picks its title; null means neither. One
  // value for both means they can never be open together.
  const [kind, setKind] = useState<"dialog" | "drawer" | null>(null);
  const close = () => setKind(null);
  const texts = copyIn(isAr);
  // Built here and handed to the frame as its foot, so that it closes the layer through the same
  // `close` as `onClose` does.
  const done = (
    <button type="button" data-btn="solid" onClick={close}>
      {texts.done}
    </button>
  );
  return (
    <>
      {(["dialog", "drawer"] as const).map((each) => (
        <button key={each} type="button" data-btn="solid" onClick={() => setKind(each)}>
          {texts[each]}
        </button>
      ))}
      {kind && (
        <Layer kind={kind} onClose={close}>
          <LayerFrame title={texts[kind]} close={{ "aria-label": texts.close }} foot={done}>
            <ListRows isAr={isAr} />
          </LayerFrame>
        </Layer>
      )}
    </>
  );
}

function DatePickers({ isAr }: { isAr: boolean }) {
  // An empty string stands for no day chosen; the first picker starts so and may be cleared back
  // to it.
  const [day, setDay] = useState("");
  // Starts between the bounds, the 5th and the 25th, so that days on both sides of it can be
  // picked and others lie outside.
  const [bounded, setBounded] = useState("2026-03-10");
  return (
    <>
      <StaffDatePicker value={day} onChange={setDay} allowClear />
      <StaffDatePicker
        value={bounded}
        onChange={setBounded}
        min="2026-03-05"
        max="2026-03-25"
        aria-label={copyIn(isAr).betweenTwoDays}
      />
      <StaffDatePicker value="2026-03-10" onChange={() => {}} disabled />
    </>
  );
}

/**
 * The text area and the symbol button are tied by the name "kit", which must be the same in both.
 * The palette itself is not drawn here but by the frame around the piece.
 */
function ClinicalText({ isAr }: { isAr: boolean }) {
  const texts = copyIn(isAr);
  // Only the first value comes from the dictionary; after that the text belongs to whoever types,
  // and a change of language does not replace it.
  const [text, setText] = useState(texts.complaint);
  return (
    <div>
      <AutoGrowTextarea
        data-field=""
        aria-label={texts.note}
        value={text}
        onChange={(event) => setText(event.target.value)}
        maxHeight={160}
        {...glyphField("kit")}
      />
      <GlyphButton field="kit" />
    </div>
  );
}

function Toasts({ isAr }: { isAr: boolean }) {
  // These only ask for a message. The `Toast` in the frame shows it, so the buttons alone would
  // have nothing to show it with.
  const { showToast, showFailure } = useStaff();
  const texts = copyIn(isAr);
  return (
    <>
      <button type="button" data-btn="solid" onClick={() => showToast(texts.saved)}>
        {texts.save}
      </button>
      <button type="button" data-btn="back" onClick={() => showFailure(texts.notSaved)}>
        {texts.saveOffline}
      </button>
    </>
  );
}

function PasswordEye({ isAr }: { isAr: boolean }) {
  // There is no password field beside the eye; this state only lets it switch between its two
  // looks and labels.
  const [isVisible, setVisible] = useState(false);
  const { show, hide } = passwordToggleLabels(isAr);
  return (
    <PasswordVisibilityToggle
      visible={isVisible}
      onToggle={() => setVisible(!isVisible)}
      labelShow={show}
      labelHide={hide}
    />
  );
}

function LanguageSwitch({ isAr }: { isAr: boolean }) {
  // Starts from the language of the frame and then goes its own way: a click turns the switch,
  // while the piece and the document keep their language.
  const [isArabic, setArabic] = useState(isAr);
  return (
    <div>
      <LangToggle isAr={isArabic} onClick={() => setArabic(!isArabic)} />
    </div>
  );
}

/**
 * Shows the read state of a list once for each verdict. "rows" stands apart from the others
 * because it alone is given as cached, the case of a list that is shown from an earlier read.
 */
function ListStates({ isAr }: { isAr: boolean }) {
  const { t } = useStaff();
  const texts = { emptyText: copyIn(isAr).noBookings, loadingText: t.skLoading };
  // `as const` keeps the words as literal types, which the verdict's `kind` needs; plain strings
  // would not compile.
  const kinds = ["loading", "empty", "offline", "error"] as const;
  return (
    <>
      <ListReadState
        verdict={{ kind: "rows", cached: true }}
        scope="kit"
        isAr={isAr}
        onRetry={() => {}}
        {...texts}
      />
      {kinds.map((kind) => (
        <ListReadState
          key={kind}
          verdict={{ kind, cached: false }}
          scope="kit"
          isAr={isAr}
          onRetry={() => {}}
          {...texts}
        />
      ))}
    </>
  );
}

/**
 * Outside the component, so the hook gets the same array on each render. Eight rows against a cap
 * of three leave enough to hide.
 */
const NUMBERS = [1, 2, 3, 4, 5, 6, 7, 8];

function CappedList({ isAr }: { isAr: boolean }) {
  const { rows, hidden, expand } = useCappedList(NUMBERS, 3);
  return (
    <>
      <ul>
        {rows.map((number) => (
          <li key={number}>{copyIn(isAr).numbered(number)}</li>
        ))}
      </ul>
      <ShowMore hidden={hidden} onClick={expand} isAr={isAr} />
    </>
  );
}

/**
 * Stands in the table as its own piece and is also the body of the titled layers. The head and the
 * rows are both given "comfortable", so a change of density has to be made in both. The names
 * serve as keys and must differ from each other.
 */
function ListRows({ isAr }: { isAr: boolean }) {
  const { isPhone } = usePhoneTier();
  const texts = copyIn(isAr);
  return (
    <div>
      <StaffRowStyle />
      <div style={staffHeadBand("comfortable")}>
        <div style={staffHeadCell()}>{texts.patient}</div>
      </div>
      {texts.names.map((name) => (
        <button
          key={name}
          type="button"
          className={STAFF_ROW_CLASS}
          style={staffRowBox("comfortable", isPhone)}
        >
          {name}{" "}
          <span style={staffChipStyle("var(--ok)", "var(--success-soft)", "transparent")}>
            {texts.confirmed}
          </span>
        </button>
      ))}
    </div>
  );
}

/**
 * Needs no `isAr`, because its label comes from the staff dictionary, already in the frame's
 * language.
 */
function Skeletons() {
  const { t } = useStaff();
  return (
    <SkeletonScreen label={t.skLoading}>
      <SkeletonCard>
        <SkeletonLines />
        <SkeletonRow />
        <SkeletonRow />
      </SkeletonCard>
    </SkeletonScreen>
  );
}
