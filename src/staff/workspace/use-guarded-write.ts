// Saves one thing at a time and tells people when it was not saved. What they typed stays then. Reading again is not
// part of the write: that is `change` of the read, so that a lost answer to the reading is never told as "Not saved".
import { useCallback } from "react";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { whyNotSaved } from "./form-reference.ts";
import { useStaff } from "./staff-context.tsx";

/** `what`: as for `useOneWrite`. */
export function useGuardedWrite(what?: string) {
  const { lang, t, showFailure, closeFailure } = useStaff();
  const { busy, run } = useOneWrite(what);

  /**
   * Answers whether it was saved. Does nothing while another write runs. `tell` has the words for a write that isn't
   * told as "Not saved", such as a deletion. It returns null when it has told people itself.
   */
  const save = useCallback(
    async (
      write: () => Promise<unknown>,
      tell: (error: unknown) => string | null = (error) => whyNotSaved(error, lang, t.staffSaveFailed),
    ): Promise<boolean> => {
      const isSaved = await run(async () => {
        // "Not saved" must not stay, and hold back "Saved", when people have tried again.
        closeFailure();
        try {
          await write();
          return true;
        } catch (error) {
          const words = tell(error);
          if (words !== null) showFailure(words);
          return false;
        }
      });
      return isSaved ?? false;
    },
    [run, lang, t, showFailure, closeFailure],
  );

  return { busy, save };
}
