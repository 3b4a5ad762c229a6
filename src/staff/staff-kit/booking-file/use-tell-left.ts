// Says that a visit stays in the first patient's file when its booking has got another one. Whoever came would otherwise owe
// nothing, and the first patient everything.
import type { Id } from "../../../data/records/session.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: {
    stays: (done: string) =>
      `${done}. What was written and billed in this visit stays in the first patient’s file`,
    open: "Open that file",
  },
  ar: {
    stays: (done: string) => `${done}. ما كُتب في هذه الزيارة وما سُجّل في فاتورتها يبقى في ملف المريض السابق`,
    open: "فتح ذلك الملف",
  },
};

/** `done` says what was saved, such as "Details updated". The message stays until somebody closes it. */
export function useTellLeft(): (done: string, staysIn: Id) => void {
  const { lang, showToast } = useStaff();
  const router = useShellRouter();
  const copy = COPY[lang];
  return (done, staysIn) => {
    const run = () => router.push(`/app/profiles/${staysIn}`);
    showToast(copy.stays(done), { label: copy.open, run, waits: true });
  };
}
