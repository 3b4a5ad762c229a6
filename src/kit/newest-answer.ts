// For a read that a screen repeats, as while somebody types or every half minute: a late answer never covers a newer
// one.
import { useState } from "react";

/** Two reads with the same question ask for the same thing; an answer to an earlier question no longer counts. */
type AskForNewest = <Value>(question: string, read: () => Promise<Value>) => Promise<{ value: Value } | null>;

/** Of this function: null where a newer answer counts. It fails only when the newest read does. */
export function newestAnswer(): AskForNewest {
  let lastQuestion: string | undefined;
  let asked = 0;
  let answered = 0;
  return async (question, read) => {
    const turn = ++asked;
    if (question !== lastQuestion) answered = turn - 1;
    lastQuestion = question;
    try {
      const value = await read();
      if (turn <= answered) return null;
      answered = turn;
      return { value };
    } catch (error) {
      if (turn < asked) return null;
      throw error;
    }
  };
}

/** The same function as long as the component is there. */
export const useNewestAnswer = (): AskForNewest => useState(newestAnswer)[0];
