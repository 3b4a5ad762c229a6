// For searches that ask the clinic: one question when somebody pauses, not one for each key.
import { useEffect, useState } from "react";

/** The text, once it has stayed the same for `ms`. An empty one counts at once. */
export function useAfterPause(text: string, ms: number): string {
  const [settled, settle] = useState(text);
  useEffect(() => {
    if (!text) return settle("");
    const timer = setTimeout(settle, ms, text);
    return () => clearTimeout(timer);
  }, [text, ms]);
  return settled;
}
