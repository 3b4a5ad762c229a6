/*
 * Lists a patient's notes and adds new ones. The list comes from a clinic read for the patient,
 * and its times are shown by the clinic's clocks. A new note goes from the form's fields through
 * the form's reference to the clinic data, with a client reference beside it. One list of
 * visibilities feeds both the select and the check of what was picked.
 */
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { Note } from "../../data/records/chart.ts";
import type { Id } from "../../data/records/session.ts";
import { fmtDateTimeInTz } from "../../data/tables/clinic-days.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { Choice, Form, TextField } from "./Form.tsx";
import { useRecordsPage } from "./page-context.ts";
import { ReadState } from "./ReadState.tsx";
import styles from "./records.module.css";
import { useClinicRead } from "./use-read.ts";

/**
 * Each visibility must have a text in both languages, because the list and the select look the
 * text up by the visibility itself.
 */
const COPY = {
  en: {
    title: "Notes",
    none: "No notes yet.",
    text: "New note",
    who: "Who sees it",
    private: "Only me",
    shared: "All staff",
    pinned: "All staff, pinned",
    add: "Add note",
  },
  ar: {
    title: "الملاحظات",
    none: "لا توجد ملاحظات بعد.",
    text: "ملاحظة جديدة",
    who: "من يراها",
    private: "أنا فقط",
    shared: "كل الموظفين",
    pinned: "كل الموظفين، مثبّتة",
    add: "إضافة الملاحظة",
  },
} satisfies Record<string, Record<Note["visibility"], string> & Record<string, string>>;

/**
 * Private comes first and so is what the select starts with: a note is shared only when someone
 * chooses that.
 */
const VISIBILITIES: Note["visibility"][] = ["private", "shared", "pinned"];

export function Notes({ patientId }: { patientId: Id }) {
  const { lang, zone } = useRecordsPage();
  const notes = useClinicRead("getAnnotations", patientId);
  const t = COPY[lang];
  return (
    <section className={styles.card}>
      <h3>{t.title}</h3>
      <ReadState read={notes} scope="records-notes" isPart empty={t.none} />
      <ul className={styles.list} aria-label={t.title}>
        {notes.value?.map((note) => (
          <li key={note.id}>
            <p {...AUTO_DIR}>{note.body}</p>
            <p className={styles.quiet}>
              <bdi>{note.authorName}</bdi> · <bdi>{fmtDateTimeInTz(note.createdAt, zone)}</bdi> ·{" "}
              {t[note.visibility]}
            </p>
          </li>
        ))}
      </ul>
      <Form
        action={t.add}
        send={({ text = "", who }, reference) => {
          // Finding the picked value in the list turns a plain string into the typed visibility. A
          // value outside the list gives undefined, which is passed on as it is.
          const note = { body: text, visibility: VISIBILITIES.find((each) => each === who) };
          // The reference hands back the note with a clientRef added. The call takes body and
          // visibility as separate arguments, and the clientRef in its options.
          return reference.save(note, ({ body, visibility, clientRef }) =>
            getClinicData().addAnnotation(patientId, body, visibility, { clientRef }),
          );
        }}
      >
        <TextField label={t.text} name="text" />
        <Choice label={t.who} name="who" options={VISIBILITIES.map((each) => [each, t[each]])} />
      </Form>
    </section>
  );
}
