// For reads that a screen repeats, as while somebody types or every half minute: a late answer never replaces a newer
// one.
import { useState } from "react";

/** Reads with the same `question` ask for the same thing. Answers to an earlier question no longer count. */
type AskForNewest = <Value>(question: string, read: () => Promise<Value>) => Promise<{ value: Value } | null>;

/** The returned function gives null when a newer answer is there already, and fails only when the newest read does. */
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

/** The function stays the same for the component's whole life. */
export const useNewestAnswer = (): AskForNewest => useState(newestAnswer)[0];
