// The forms of a list, of which one is open at a time. What was typed into another one is kept for it, and all of it
// while the section is folded or the chart is left.
import { isSame } from "../../../data/is-same.ts";
import { useDraft } from "../../../workspace/drafts.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";

const COPY = { en: { undo: "Undo" }, ar: { undo: "تراجع" } };

/** The key of the form for something new. The others are the ids of what they change. */
export const NEW = "new";

/** `from` is what the form held when it was opened. */
type Form<Fields> = { fields: Fields; from: Fields };
type Forms<Fields> = { open: string | null; begun: Record<string, Form<Fields>> };

const isChanged = (form?: Form<object>) => form !== undefined && !isSame(form.fields, form.from);

export function useOneForm<Fields extends object>(part: string) {
  const { t, lang, showToast } = useStaff();
  const [{ open, begun }, set] = useDraft<Forms<Fields>>(part, { open: null, begun: {} });
  const form = open === null ? undefined : begun[open];

  const show = (key: string, shown: Form<Fields>) =>
    set((now) => ({ open: key, begun: { ...now.begun, [key]: shown } }));

  /** Forgets a form, and closes it if it is the open one. */
  const end = (key: string) =>
    set((now) => {
      const { [key]: _ended, ...others } = now.begun;
      return { open: now.open === key ? null : now.open, begun: others };
    });

  return {
    /** The key of the open form. */
    open,
    /** What the open form holds. */
    form,
    /** Whether a form for something new is open, or kept. */
    hasNew: NEW in begun,
    show(key: string, from: Fields) {
      if (isChanged(form)) showToast(t.editDiscarded);
      else if (open !== null) end(open);
      show(key, begun[key] ?? { fields: from, from });
    },
    change(changes: Partial<Fields>) {
      if (open !== null && form) show(open, { ...form, fields: { ...form.fields, ...changes } });
    },
    end,
    /** Like `end`, but what was typed can be brought back for a moment. */
    cancel() {
      if (open === null) return;
      end(open);
      if (form && isChanged(form)) {
        showToast(t.editDiscarded, { label: COPY[lang].undo, run: () => show(open, form) });
      }
    },
  };
}
