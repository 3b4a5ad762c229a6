// The texts on the paper. Where nobody has typed, they follow the patient's file, however late that is read.
import { useState } from "react";

type Typed = {
  text: string;
  /** What stood there before, which the person has seen, and what was sent since without success. */
  known: readonly string[];
};

export type PaperTexts = ReturnType<typeof usePaperTexts>;

/** `seeds`: by name, what stands on the paper by itself. */
export function usePaperTexts(seeds: Record<string, string>) {
  const [typed, setTyped] = useState<Record<string, Typed>>({});
  const seedOf = (name: string): string => seeds[name] ?? "";
  return {
    typed,
    /** Something stands on this paper only, and is lost when it closes. */
    isChanged: Object.entries(typed).some(([name, { text }]) => text.trim() !== seedOf(name).trim()),
    textOf: (name: string): string => typed[name]?.text ?? seedOf(name),
    type(name: string, text: string): void {
      setTyped((now) => ({ ...now, [name]: { text, known: now[name]?.known ?? [seedOf(name)] } }));
    },
    /** The person knows that this text is on the file, or may be. */
    know(name: string, text: string): void {
      setTyped(({ [name]: typed, ...others }) =>
        typed ? { ...others, [name]: { ...typed, known: [...typed.known, text] } } : others,
      );
    },
    /** This text is on the file now. What was typed on meanwhile stays. */
    saved(name: string, text: string): void {
      setTyped(({ [name]: last, ...others }) => {
        if (!last || last.text.trim() === text) return others;
        return { ...others, [name]: { ...last, known: [text] } };
      });
    },
  };
}
